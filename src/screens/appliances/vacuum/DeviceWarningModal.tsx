/*
 * Explains a warning from a robot vacuum on a scrollable modal page, with a pause icon instead of
 * an animation. The reported warning arrives as a route parameter, is mapped to a code for
 * translations, and that code selects the headline and the details. Further down, a button leads
 * to the instructions on the web.
 */
import { type RouteProp, useNavigation, useRoute } from '@react-navigation/native';
import { useTranslation } from 'react-i18next';
import { View } from 'react-native';
import { getWarningCode } from '#/control/appliances/vacuumFaults';
import type { AppScreens } from '#/core/navigation/navigation';
import type { ModalRoute } from '#/core/navigation/routes';
import { VacuumPause } from '#/icons';
import { openAddress } from '#/platform/links';
import { Button } from '#/ui/Button';
import { Header } from '#/ui/Header';
import { closeHeader } from '#/ui/layouts/headerConfig';
import { ModalLayout } from '#/ui/layouts/ModalLayout';
import { preDefinedScreenBehaviorCombinations } from '#/ui/layouts/screenBehavior';
import { Paragraph } from '#/ui/Paragraph';
import { createThemedStyles, useTheme } from '#/ui/theme/createThemedStyles';

export function DeviceWarningModal() {
  const { warning } = useRoute<RouteProp<AppScreens, typeof ModalRoute.WARNING>>().params;
  const { t } = useTranslation();
  const navigation = useNavigation();
  // `text` is the theme's text colour here, which tints the icon, and not a string to display.
  const [styles, { text }] = useTheme(sheet);
  // Maps the reported value first, because the translation keys are built from the mapped code. A
  // new code needs both a `summary` and a `detail` text.
  const code = getWarningCode(warning);
  // The instructions are the same for the different warnings: their address comes from the entry
  // for the unknown fault, not from the warning's code.
  return (
    <ModalLayout headerConfig={closeHeader} screenBehavior={preDefinedScreenBehaviorCombinations.scroll}>
      <Header
        center
        overline={t('common:warning')}
        overlineStyle={styles.overline}
        headline={t(`vacuum:warning:${code}:summary`)}
      />
      <View style={styles.picture}>
        <VacuumPause size={96} iconColor={text} />
      </View>
      <Paragraph text={t(`vacuum:warning:${code}:detail`)} style={styles.detail} />
      <View style={styles.buttons}>
        <Button
          outline
          size="s"
          text={t('common:instructions')}
          onPress={() => void openAddress(t('vacuum:error:unknown:webpage'))}
        />
        <Button
          text={code === 'dust_tank' ? t('vacuum:commands:reset_counter') : t('common:close')}
          onPress={() => navigation.goBack()}
        />
      </View>
    </ModalLayout>
  );
}

/**
 * The icon of 96 sits in the middle of a square of 163, which leaves 33.5 on each side. The
 * square's yellow is fixed rather than taken from the theme, but at 25 % opacity the background
 * shows through.
 */
const sheet = createThemedStyles(({ accent, size }) => ({
  overline: { color: accent },
  picture: {
    alignSelf: 'center',
    alignItems: 'center',
    justifyContent: 'center',
    width: 163,
    height: 163,
    backgroundColor: 'rgba(255, 229, 82, 0.25)',
  },
  detail: { textAlign: 'center', marginVertical: size.l },
  buttons: { gap: size.l, marginBottom: size.xl },
}));
