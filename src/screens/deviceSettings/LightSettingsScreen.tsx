import { type RouteProp, useRoute } from '@react-navigation/native';
import { useTranslation } from 'react-i18next';
import { useDeviceState, useDeviceStateSetter } from '#/control/useDeviceState';
import { type AppScreens, navigate } from '#/core/navigation/navigation';
import { DeviceSettingsRoute } from '#/core/navigation/routes';
import { dispatch } from '#/core/store/storeAccess';
import { type DeviceRecord, deviceActions, type FadeSetting } from '#/devices/devicesSlice';
import { features } from '#/devices/products/features';
import { getIdentTypeByProductId, IdentVariants } from '#/devices/products/productFamily';
import { FADE_TRAIT_ID, LENGTH_DETECTION_TRAIT_ID } from '#/devices/products/traitIds';
import { useDeviceFeatures } from '#/devices/products/useDeviceFeatures';
import type { ListItemProps } from '#/ui/ListItem';
import { RowCard } from '#/ui/RowCard';
import { defaultStyleSheetFactory, useTheme } from '#/ui/theme/createThemedStyles';
import { useFadeRows } from './FadeRows';
import { powerOnChoices, usePowerOnBehavior } from './powerOnBehavior';
import { SettingsLayout } from './SettingsLayout';
import { useDeviceSettings } from './useDeviceSettings';

/** The settings of a lamp, an LED strip or an LED shield. */
export function LightSettingsScreen() {
  const { entity } = useRoute<RouteProp<AppScreens, typeof DeviceSettingsRoute.LIGHT_SETTINGS>>().params;
  const { device, isConnected, ...rows } = useDeviceSettings(entity);
  const fade = useLampFadeRows(device ?? entity);
  return (
    <SettingsLayout entity={device ?? entity}>
      <RowCard
        rows={[
          rows.information,
          rows.room,
          ...fade.rows,
          ...rows.wifi,
          ...rows.musicSync,
          ...usePowerOnRows(entity, isConnected),
        ]}
      />
      {getIdentTypeByProductId(entity.productId) === IdentVariants['tr-vqmx5'] && (
        <LengthDetectionCard localDeviceId={entity.localDeviceId} isConnected={isConnected} />
      )}
      <RowCard rows={rows.removal} />
      {fade.pickers}
    </SettingsLayout>
  );
}

function useLampFadeRows({ localDeviceId, name, fade }: DeviceRecord) {
  const { t } = useTranslation();
  const isSupported = useDeviceFeatures(localDeviceId, FADE_TRAIT_ID);
  const [reported, setFade] = useDeviceState<Partial<FadeSetting> | undefined>(
    localDeviceId,
    FADE_TRAIT_ID,
    undefined,
  );
  // Stored times take precedence: a lamp that has missed a change gets it when it is next turned on or off.
  const currentFade = { in: fade?.in ?? reported?.in ?? 0, out: fade?.out ?? reported?.out ?? 0 };
  const { rows, pickers } = useFadeRows({
    entityName: name,
    labels: { in: t('light_settings:fade_in'), out: t('light_settings:fade_out') },
    fade: currentFade,
    onChange(direction, duration) {
      void setFade({ [direction]: duration });
      dispatch(
        deviceActions.updateDevice({ localDeviceId, fade: { ...currentFade, [direction]: duration } }),
      );
    },
  });
  return isSupported ? { rows, pickers } : { rows: [], pickers: null };
}

function usePowerOnRows(entity: DeviceRecord, isConnected: boolean): ListItemProps[] {
  const { t } = useTranslation();
  const [value] = usePowerOnBehavior(entity.localDeviceId);
  const isSupported = useDeviceFeatures(entity.localDeviceId, features.POWER_ON_BEHAVIOR);
  if (!isConnected || !isSupported) return [];
  const choice = powerOnChoices.find((other) => other.value === value) ?? powerOnChoices[0];
  return [
    {
      label: t('device:power_on:headline'),
      labelNumberOfLines: 2,
      rightElement: t(choice.label),
      onPress: () => navigate(DeviceSettingsRoute.POWER_ON_BEHAVIOR, { entity }),
    },
  ];
}

/** An LED strip needs the length detection after it was cut. */
function LengthDetectionCard({
  localDeviceId,
  isConnected,
}: {
  localDeviceId: string;
  isConnected: boolean;
}) {
  const { t } = useTranslation();
  const [, { accent }] = useTheme(defaultStyleSheetFactory);
  const detect = useDeviceStateSetter(localDeviceId, LENGTH_DETECTION_TRAIT_ID);
  return (
    <RowCard
      rows={[
        {
          label: t('length_detection:overline'),
          labelStyle: isConnected && { color: accent },
          disabled: !isConnected,
          onPress() {
            navigate(DeviceSettingsRoute.LENGTH_DETECTION);
            void detect(1);
          },
        },
      ]}
    />
  );
}
