/*
 * Turns the fault code from the route into an explanation with an animation, and offers actions
 * for it. The code is first mapped to the one used in translation keys, which then selects the
 * headline, the details and the web page, and decides whether spare parts are offered. Commands to
 * the vacuum go through the device ID from the same route and need a connection, whereas the links
 * work without one. Restarting also closes the screen.
 */
import { type RouteProp, useNavigation, useRoute } from '@react-navigation/native';
import { useTranslation } from 'react-i18next';
import { View } from 'react-native';
import { useSelector } from 'react-redux';
import { ERROR_ANIMATION, getColorFilters } from '#/animations';
import { AnimationView } from '#/animations/AnimationView';
import { ConnectionStatus } from '#/communication/connections/connection';
import { useDeviceConnectionStatus } from '#/communication/connections/connectionReaders';
import { getFaultCode } from '#/control/appliances/vacuumFaults';
import { useDeviceStateSetter } from '#/control/useDeviceState';
import { getConfig } from '#/core/appSlice';
import type { AppScreens } from '#/core/navigation/navigation';
import type { ModalRoute } from '#/core/navigation/routes';
import { getDeviceFieldByKey } from '#/devices/devicesSlice';
import { CleaningTraitId } from '#/devices/products/traitIds';
import { CleaningStatus } from '#/devices/vacuum';
import { openAddress } from '#/platform/links';
import { Button } from '#/ui/Button';
import { Header } from '#/ui/Header';
import { Link } from '#/ui/Link';
import { closeHeader } from '#/ui/layouts/headerConfig';
import { ModalLayout } from '#/ui/layouts/ModalLayout';
import { preDefinedScreenBehaviorCombinations } from '#/ui/layouts/screenBehavior';
import { Paragraph } from '#/ui/Paragraph';
import { createThemedStyles, useTheme } from '#/ui/theme/createThemedStyles';
import { useFind } from './useFind';

/** Faults that a worn part can cause. For these, the screen offers spare parts. */
const CARE_KIT_FAULTS = ['brush', 'low_power', 'roller_brush'];

/** Explains a fault of a robot vacuum, and helps the user to restart it. */
export function DeviceErrorModal() {
  // `error` is the code as the vacuum reports it, so it must pass through `getFaultCode` before it
  // can be part of a translation key.
  const { error, localDeviceId } = useRoute<RouteProp<AppScreens, typeof ModalRoute.ERROR>>().params;
  const { t } = useTranslation();
  const navigation = useNavigation();
  const [styles, colors] = useTheme(sheet);
  // Falls back to an empty string if the store has no name for this ID, so the button's text never
  // contains "undefined".
  const deviceName = useSelector(getDeviceFieldByKey(localDeviceId, 'name')) ?? '';
  // May be missing or empty. The button for spare parts then opens the translated shop address.
  const { zr2PartsShopURL } = useSelector(getConfig);
  // Its state decides the look of the find button: filled while finding is active, outlined
  // otherwise. Pressing it again therefore switches finding off.
  const find = useFind(localDeviceId);
  const setCleaning = useDeviceStateSetter<CleaningStatus>(localDeviceId, CleaningTraitId);
  // A link can open this screen before the vacuum is connected. Until then, commands wouldn't reach the vacuum.
  const isConnected = useDeviceConnectionStatus(localDeviceId) === ConnectionStatus.connected;
  // One code serves the three translations and the check against `CARE_KIT_FAULTS`. That list must
  // contain mapped codes such as `low_power`, not the vacuum's own. A new code needs a summary, a
  // detail text and a web page in the translations.
  const code = getFaultCode(error);

  return (
    <ModalLayout headerConfig={closeHeader} screenBehavior={preDefinedScreenBehaviorCombinations.scroll}>
      <Header
        center
        overline={t('common:error')}
        overlineStyle={styles.overline}
        headline={t(`vacuum:error:${code}:summary`)}
      />
      <AnimationView
        source={ERROR_ANIMATION}
        colorFilters={getColorFilters('ERROR_ANIMATION', colors)}
        style={styles.picture}
      />
      <Paragraph text={t(`vacuum:error:${code}:detail`)} style={styles.detail} />
      <View style={styles.buttons}>
        <Button
          outline={!find.isActive}
          disabled={!isConnected}
          text={t('vacuum:commands:find:with_device', { deviceName })}
          onPress={find.toggle}
        />
        {CARE_KIT_FAULTS.includes(code) && (
          <Button
            text={t('vacuum_settings:care_maintenance:care_kit:shopText')}
            onPress={() => void openAddress(zr2PartsShopURL || t('common:shop_url'))}
          />
        )}
        <Button
          disabled={!isConnected}
          text={t('vacuum:commands:cleaning_restart')}
          onPress={() => {
            // The command isn't awaited, so the screen closes at once, without waiting to see
            // whether the vacuum starts. If the fault persists, this screen doesn't report it.
            void setCleaning(CleaningStatus.ON);
            navigation.goBack();
          }}
        />
        <Link
          text={t('common:instructions')}
          onPress={() => void openAddress(t(`vacuum:error:${code}:webpage`))}
          containerStyle={styles.link}
        />
      </View>
    </ModalLayout>
  );
}

/**
 * Buttons in this column take its full width by default, while `alignSelf` shrinks the link to its
 * text and centres it.
 */
const sheet = createThemedStyles(({ danger, size }) => ({
  overline: { color: danger },
  picture: { alignSelf: 'center' },
  detail: { textAlign: 'center', marginVertical: size.l },
  buttons: { gap: size.l, marginBottom: size.xl },
  link: { alignSelf: 'center' },
}));
