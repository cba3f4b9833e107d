/*
 * Helps the user reset a device in two screens: a list of product families, and the instructions
 * for the chosen one. The texts come from the store, while the icons and animations are part of
 * the app; both are looked up by the same family key. The list passes just that key to the second
 * screen, which reads the texts from the store again. Both screens close through `useClose`, which
 * leads back to the setup.
 */
import { type NavigationProp, type RouteProp, useNavigation, useRoute } from '@react-navigation/native';
import { useTranslation } from 'react-i18next';
import { View } from 'react-native';
import { useSelector } from 'react-redux';
import {
  AIR_PUVRA_HELP_CENTER,
  BANDIX_HELP_CENTER,
  LAMP_HELP_CENTER,
  LIFTMYGLOW_HELP_CENTER,
  VC_HELP_CENTER,
} from '#/animations';
import { AnimationView } from '#/animations/AnimationView';
import { getFactoryResetHelpCenter, getIsVanteriBlackSkinUser } from '#/core/appSlice';
import { type AppScreens, navigate } from '#/core/navigation/navigation';
import { ModalRoute } from '#/core/navigation/routes';
import { ownEntry } from '#/core/ownEntry';
import { ThemeVariants } from '#/core/themes/themeVariants';
import {
  AirPuvraHelpCenterIcon,
  ArrowRight,
  LampHelpCenterIcon,
  LedBandixHelpCenterIcon,
  LiftMyGlowDiscoveryIcon,
  VacuumCleanerHelpCenterIcon,
} from '#/icons';
import { Button } from '#/ui/Button';
import { Header } from '#/ui/Header';
import { ListItem } from '#/ui/ListItem';
import { preDefinedHeaderCombinations } from '#/ui/layouts/headerConfig';
import { ModalLayout } from '#/ui/layouts/ModalLayout';
import { preDefinedScreenBehaviorCombinations } from '#/ui/layouts/screenBehavior';
import { Paragraph } from '#/ui/Paragraph';
import { SpanFormatter } from '#/ui/SpanFormatter';
import { createThemedStyles, useTheme } from '#/ui/theme/createThemedStyles';
import { useThemeManager } from '#/ui/theme/themeManager';
import { Fonts } from '#/ui/theme/typography';

/**
 * Adds the parameters of the detail screen to the shared navigation types, so that the compiler
 * checks them both where the list navigates and where the detail screen reads them.
 */
declare module '#/core/navigation/navigation' {
  interface ScreenParams {
    [ModalRoute.FACTORY_RESET_INFO_DETAIL]: { selectedProduct: string };
  }
}

/** The icon and animation of each product family. The fountain has neither. */
const pictures = {
  lighting: { Icon: LampHelpCenterIcon, animation: LAMP_HELP_CENTER },
  'tr-vqmx5': { Icon: LedBandixHelpCenterIcon, animation: BANDIX_HELP_CENTER },
  zr2: { Icon: VacuumCleanerHelpCenterIcon, animation: VC_HELP_CENTER },
  airpurifier: { Icon: AirPuvraHelpCenterIcon, animation: AIR_PUVRA_HELP_CENTER },
  ledshield: { Icon: LiftMyGlowDiscoveryIcon, animation: LIFTMYGLOW_HELP_CENTER },
};

/**
 * The keys come from the store and may have no pictures here, so callers must expect undefined.
 * The entries all have the same shape, and the type of 'lighting' stands for each of them.
 */
const findPictures = (family: string) => ownEntry<(typeof pictures)['lighting']>(pictures, family);

/** Returns a function that closes all help screens and goes back to the setup. */
function useClose(): () => void {
  const navigation = useNavigation<NavigationProp<AppScreens>>();
  // `pop` makes the navigator return to the ONBOARDING screen that is already in the stack and
  // remove the help screens above it. Without it, a second setup screen could be put on top.
  return () => navigation.dispatch({ type: 'NAVIGATE', payload: { name: ModalRoute.ONBOARDING, pop: true } });
}

/** Asks the user which kind of device to reset. */
export function FactoryResetInfoScreen() {
  const { help_center, products } = useSelector(getFactoryResetHelpCenter);
  const { themeId } = useThemeManager();
  // Either sign is enough: the user's flag in the store or the theme now in use.
  const isPartner = useSelector(getIsVanteriBlackSkinUser) || themeId === ThemeVariants.VANTERI;
  const [styles] = useTheme(sheet);
  const close = { ...preDefinedHeaderCombinations.standardClose, pressHandler: useClose() };
  // This return must stay below all hooks, including the one inside `useClose()`, because React
  // needs the same hooks in each render.
  if (!help_center) return null;
  // Keeps the order of the store's keys. If they are lighting, ledshield and zr2, a partner sees
  // all three and others see lighting and zr2. Without products, the list is empty.
  const families = Object.keys(products ?? {}).filter((family) => isPartner || family !== 'ledshield');
  return (
    <ModalLayout
      headerConfig={{ variant: 'rightElementOnly', element: close }}
      screenBehavior={preDefinedScreenBehaviorCombinations.scroll}
    >
      <Header {...help_center} />
      <View style={styles.families}>
        {families.map((family) => (
          <HelpCenterItem key={family} item={family} />
        ))}
      </View>
    </ModalLayout>
  );
}

/**
 * Title and icon are found separately, so a family without pictures, such as the fountain, still
 * gets a row, just without an icon.
 */
function HelpCenterItem({ item }: { item: string }) {
  const [, { text }] = useTheme(sheet);
  const product = ownEntry(useSelector(getFactoryResetHelpCenter).products ?? {}, item);
  const Icon = findPictures(item)?.Icon;
  return (
    <ListItem
      icon={Icon && <Icon iconColor={text} />}
      label={product?.title}
      subLabel={product?.overline}
      subLabelNumberOfLines={2}
      rightElement={<ArrowRight iconColor={text} />}
      onPress={() => navigate(ModalRoute.FACTORY_RESET_INFO_DETAIL, { selectedProduct: item })}
    />
  );
}

export function FactoryResetInfoDeviceDetailScreen() {
  const { selectedProduct } =
    useRoute<RouteProp<AppScreens, typeof ModalRoute.FACTORY_RESET_INFO_DETAIL>>().params;
  const { t } = useTranslation();
  const [styles] = useTheme(sheet);
  const { products } = useSelector(getFactoryResetHelpCenter);
  // Undefined if the store has no such family. The screen then shows its header buttons and no
  // content.
  const product = ownEntry(products ?? {}, selectedProduct);
  const animation = findPictures(selectedProduct)?.animation;
  const close = useClose();
  // In `steps`, each key is the label in front of a step and each value is its text.
  // Object.entries puts keys that are whole numbers in ascending order, so "10" follows "2"; other
  // labels keep the order in which they were added. The button at the end does the same as the
  // cross in the header.
  return (
    <ModalLayout
      headerConfig={{
        variant: 'leftAndRightElement',
        elements: {
          left: preDefinedHeaderCombinations.standardArrow,
          right: { ...preDefinedHeaderCombinations.standardClose, pressHandler: close },
        },
      }}
      screenBehavior={preDefinedScreenBehaviorCombinations.scroll}
    >
      {product && (
        <>
          <Header overline={product.overline} headline={product.headline} />
          <View style={styles.help}>
            {animation && <AnimationView software source={animation} style={styles.centred} />}
            <SpanFormatter data={product.intro} />
            {Object.entries(product.steps).map(([label, text]) => (
              <View key={label} style={styles.step}>
                <Paragraph text={label} />
                <SpanFormatter data={text} wrapperStyle={styles.stepText} spanStyle={styles.strong} />
              </View>
            ))}
            <SpanFormatter data={product.attention} spanStyle={styles.strong} />
            <Button text={t('common:close')} onPress={close} />
          </View>
        </>
      )}
    </ModalLayout>
  );
}

/**
 * `stepText` takes the width that the label leaves, so long instructions wrap beside it.
 */
const sheet = createThemedStyles(({ text, size }) => ({
  families: { gap: size.m, marginBottom: size.xl },
  help: { gap: size.l, marginBottom: size.xl },
  centred: { alignSelf: 'center' },
  step: { flexDirection: 'row', gap: size.m },
  stepText: { flex: 1 },
  strong: { color: text, fontFamily: Fonts.label.fontFamily, fontWeight: 'bold' },
}));
