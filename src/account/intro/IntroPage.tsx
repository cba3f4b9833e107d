import { useIsFocused } from '@react-navigation/native';
import { useTranslation } from 'react-i18next';
import { ScrollView, type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import {
  CONNECT,
  ENJOY,
  type FilteredAnimation,
  getColorFilters,
  HOME,
  type LottieDocument,
  MAINTANANCE,
  SWITCH,
} from '#/animations';
import { AnimationView } from '#/animations/AnimationView';
import { useCloudTrouble } from '#/communication/cloud/api/useCloudTrouble';
import { IntroRoute } from '#/core/navigation/routes';
import { Label } from '#/ui/Label';
import { Paragraph } from '#/ui/Paragraph';
import { createThemedStyles, useTheme } from '#/ui/theme/createThemedStyles';
import { Fonts } from '#/ui/theme/typography';
import { useFontScale } from '#/ui/useFontScale';
import { useLandscapeLayout } from '#/ui/useLandscapeLayout';
import { useSwipeTarget } from './useSwipeTarget';

interface Page {
  title: string;
  paragraph: string;
  animation: LottieDocument;
  colorsOf: FilteredAnimation;
  animationStyle?: StyleProp<ViewStyle>;
}

const smaller = { maxHeight: 180 };

const enjoy: Page = {
  title: 'intro:step4_headline',
  paragraph: 'intro:step4_text',
  animation: ENJOY,
  colorsOf: 'ENJOY',
  animationStyle: smaller,
};
/** Pages that replace the last page if there is no connection to the cloud. */
const errorPages = {
  cloudIsDown: {
    ...enjoy,
    title: 'intro:cloud_service_error',
    paragraph: 'intro:no_cloud_connection',
    animation: MAINTANANCE,
  },
  phoneIsOffline: { ...enjoy, title: 'error:offline:title', paragraph: 'error:offline:message' },
} satisfies Record<string, Page>;

/** The pages, in the order in which the user sees them. */
export const introPages = {
  [IntroRoute.HOME]: {
    title: 'intro:step1_headline',
    paragraph: 'intro:step1_text',
    animation: HOME,
    colorsOf: 'HOME',
  },
  [IntroRoute.SWITCH]: {
    title: 'intro:step2_headline',
    paragraph: 'intro:step2_text',
    animation: SWITCH,
    colorsOf: 'SWITCH',
  },
  [IntroRoute.CONNECT]: {
    title: 'intro:step3_headline',
    paragraph: 'intro:step3_text',
    animation: CONNECT,
    colorsOf: 'CONNECT',
  },
  [IntroRoute.ENJOY]: enjoy,
} satisfies Record<string, Page>;

export type IntroPageName = keyof typeof introPages;

export function IntroPage({ name }: { name: IntroPageName }) {
  const trouble = useCloudTrouble();
  const page: Page = name === IntroRoute.ENJOY && trouble ? errorPages[trouble] : introPages[name];

  const { t } = useTranslation();
  const [styles, colors] = useTheme(sheet);
  const { top } = useSafeAreaInsets();
  const { isOverSize } = useFontScale();
  const isFocused = useIsFocused();
  useSwipeTarget();
  const isLandscape = useLandscapeLayout();

  const column = (
    <View style={styles.column}>
      {/* On a phone held sideways, the picture would be tiny. */}
      {!isLandscape && (
        <View style={styles.picture}>
          <AnimationView
            source={page.animation}
            colorFilters={getColorFilters(page.colorsOf, colors)}
            autoPlay={isFocused}
            style={[styles.animation, page.animationStyle]}
          />
        </View>
      )}
      <Label accessibilityRole="header" text={t(page.title)} style={styles.title} />
      <Paragraph center text={t(page.paragraph)} style={styles.paragraph} />
    </View>
  );
  return (
    <View style={[layout.fill, { paddingTop: top }]}>
      {isOverSize ? <ScrollView contentContainerStyle={layout.scrolled}>{column}</ScrollView> : column}
    </View>
  );
}

const layout = StyleSheet.create({ fill: { flex: 1 }, scrolled: { flexGrow: 1 } });

const sheet = createThemedStyles(({ text, size }) => ({
  column: {
    flex: 1,
    alignItems: 'center',
    justifyContent: 'center',
    paddingHorizontal: size.xxl,
    paddingBottom: size.l,
  },
  // Has the same height on every page, so that nothing jumps. It only shrinks if the screen is too short.
  picture: { flexBasis: 208, flexShrink: 1, justifyContent: 'flex-end' },
  animation: { width: 'auto', height: '100%', aspectRatio: 1 },
  title: { ...Fonts.headline, color: text, textAlign: 'center', marginTop: size.xl },
  paragraph: { marginTop: size.m, minHeight: 48, maxWidth: 320 },
}));
