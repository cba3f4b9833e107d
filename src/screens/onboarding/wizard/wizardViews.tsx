import { useEffect, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { Image, StyleSheet } from 'react-native';
import { useSelector } from 'react-redux';
import { AIR_PUVRA_SCAN_QR_CODE, AIR_PUVRA_SCAN_QR_CODE_ERROR, AIR_PUVRA_SUCCESS } from '#/animations';
import { AnimationView } from '#/animations/AnimationView';
import { AIR_PUVRA_AIR_QUALITY_SWITCH_TRAIT_ID } from '#/control/appliances/purifierTraits';
import { useDeviceStateSetter } from '#/control/useDeviceState';
import { TovraFaqLink } from '#/core/helpLinks';
import { warnS } from '#/core/logging/log';
import { dispatch } from '#/core/store/storeAccess';
import { deviceActions, getDeviceById } from '#/devices/devicesSlice';
import { DevicePowerStatus } from '#/devices/products/deviceTypes';
import { getAppPicture } from '#/icons/appPictures';
import { requestCameraPermission, useBackCamera } from '#/platform/camera';
import { openAddress } from '#/platform/links';
import { FilterCamera } from '#/screens/appliances/filters/FilterCamera';
import { Box } from '#/ui/Box';
import { Button } from '#/ui/Button';
import { CheckItem } from '#/ui/CheckItem';
import { Label } from '#/ui/Label';
import { Link } from '#/ui/Link';
import { ListItem } from '#/ui/ListItem';
import { Toggle } from '#/ui/Toggle';
import { StepLayout } from '../StepLayout';
import type { StepProps } from '../StepProps';

function NextButton({ send }: Pick<StepProps, 'send'>) {
  const { t } = useTranslation();
  return <Button text={t('common:next')} onPress={() => send({ type: 'NEXT' })} />;
}

export function AirPuvraWizardAdditionalFunctionsView({ send }: StepProps) {
  const { t } = useTranslation();
  return (
    <StepLayout
      overline={t('air_puvra:wizard:title')}
      headline={t('air_puvra:wizard:additional_functions')}
      paragraph={t('air_puvra:wizard:additional_functions_paragraph')}
    >
      <AnimationView software source={AIR_PUVRA_SUCCESS} style={styles.centred} />
      <NextButton send={send} />
    </StepLayout>
  );
}

export function AirPuvraWizardQRCodeScanInfoView({ send }: StepProps) {
  const { t } = useTranslation();
  useEffect(() => {
    requestCameraPermission().catch((error) =>
      warnS('AirPuvraWizard', 'The camera permission could not be requested', error),
    );
  }, []);
  return (
    <StepLayout
      overline={t('air_puvra:wizard:discover_air_filter')}
      headline={t('air_puvra:wizard:scan_qr_code')}
      paragraph={t('air_puvra:wizard:scan_qr_code_paragraph')}
    >
      <AnimationView software source={AIR_PUVRA_SCAN_QR_CODE} style={styles.centred} />
      <NextButton send={send} />
    </StepLayout>
  );
}

export function AirPuvraWizardQRCodeScanNowView({ context, send }: StepProps) {
  const { t } = useTranslation();
  const hasCamera = useBackCamera();
  if (hasCamera === undefined) return null;
  if (!hasCamera) return <Label text={t('air_puvra:wizard:no_camera')} style={styles.centred} />;
  return (
    <StepLayout overline="">
      <FilterCamera
        localDeviceId={context.device.unit_id}
        onResult={({ isFound }) => send({ type: isFound ? 'QR_CODE_SCAN_SUCCEED' : 'QR_CODE_SCAN_FAILED' })}
      />
      <Button outline text={t('onboarding:skip')} onPress={() => send({ type: 'SKIP' })} />
      <Link
        text={t('air_puvra:need_help_bei_filter_change')}
        onPress={() => void openAddress(TovraFaqLink)}
        containerStyle={styles.centred}
        style={styles.help}
      />
    </StepLayout>
  );
}

export function AirPuvraWizardFilterDetectedView({ send }: StepProps) {
  const { t } = useTranslation();
  return (
    <StepLayout
      overline={t('air_puvra:wizard:air_filter_discovered')}
      headline={`${t('air_puvra:hepa_pet_filter')} ${t('air_puvra:filter')}`}
      paragraph={t('air_puvra:wizard:hepa_pet_hair_filter_discovery_paragraph')}
    >
      <Image source={getAppPicture('pq3_filter')} resizeMode="contain" style={styles.filter} />
      <NextButton send={send} />
    </StepLayout>
  );
}

export function AirPuvraWizardFilterNotDetectedView({ send }: StepProps) {
  const { t } = useTranslation();
  return (
    <StepLayout
      overline={t('common:error')}
      headline={t('air_puvra:filter_not_found')}
      paragraph={t('air_puvra:filter_not_found_paragraph')}
    >
      <AnimationView software source={AIR_PUVRA_SCAN_QR_CODE_ERROR} style={styles.centred} />
      <Button outline text={t('onboarding:try_again')} onPress={() => send({ type: 'BACK' })} />
    </StepLayout>
  );
}

const roomSizes = ['<15 m²', '15-30 m²', '30-50 m²', '>50 m²'];

/** Asks for the size of the room. The answer isn't used anywhere, not even by the purifier. */
export function AirPuvraWizardDefineRoomSizeView({ send }: StepProps) {
  const { t } = useTranslation();
  const [chosen, setChosen] = useState('15-30 m²');
  return (
    <StepLayout
      overline={t('air_puvra:wizard:define_room')}
      headline={t('air_puvra:wizard:define_room_size')}
      paragraph={t('air_puvra:wizard:define_room_size_paragraph')}
    >
      <Box style={styles.card}>
        {roomSizes.map((size, index) => (
          <CheckItem
            key={size}
            label={size}
            value={size === chosen}
            onPress={() => setChosen(size)}
            divider={index < roomSizes.length - 1}
            style={styles.row}
          />
        ))}
      </Box>
      <NextButton send={send} />
    </StepLayout>
  );
}

/** Lets the user choose whether the purifier's light shows the air quality or is a lamp with its own tile. */
export function AirPuvraWizardSeperateLightControlView({ context, send }: StepProps) {
  const { t } = useTranslation();
  const localDeviceId = context.device.unit_id;
  const device = useSelector(getDeviceById(localDeviceId));
  const showAirQuality = useDeviceStateSetter<number>(localDeviceId, AIR_PUVRA_AIR_QUALITY_SWITCH_TRAIT_ID);
  const enabled = Boolean(device?.separateDeviceEnabled);
  const flip = () => {
    if (!device) return;
    void showAirQuality(enabled ? 1 : 0, { les: enabled ? DevicePowerStatus.OFF : DevicePowerStatus.ON });
    dispatch(deviceActions.updateDevice({ localDeviceId, separateDeviceEnabled: !enabled }));
  };
  return (
    <StepLayout
      overline={t('air_puvra:wizard:rgb_light_control')}
      headline={t('air_puvra:wizard:activate_light')}
      paragraph={t('air_puvra:wizard:activate_light_paragraph')}
    >
      <ListItem
        label={t('air_puvra:seperate_device_as_light')}
        labelNumberOfLines={2}
        rightElement={<Toggle value={enabled} onChange={flip} />}
      />
      <NextButton send={send} />
    </StepLayout>
  );
}

const styles = StyleSheet.create({
  centred: { alignSelf: 'center' },
  help: { textAlign: 'center' },
  filter: { alignSelf: 'center', width: 240, height: 240 },
  card: { flexDirection: 'column', padding: 0 },
  row: { backgroundColor: 'transparent' },
});
