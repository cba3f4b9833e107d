import { useTranslation } from 'react-i18next';
import { useSelector } from 'react-redux';
import { isReachable } from '#/communication/connections/connection';
import type { RGBColor } from '#/core/colors/colors';
import { getColorByKelvin } from '#/core/colors/getColorByKelvin';
import { truthy } from '#/core/lists';
import { DarkestBrightness, DefaultColorTemperature, DefaultRGBColor } from '#/devices/defaults';
import { getDeviceGroupInfo } from '#/devices/groupRepresentative';
import { LampColorMode } from '#/devices/lampColorMode';
import { DevicePowerStatus } from '#/devices/products/deviceTypes';
import {
  BrightnessTraitId,
  ColorModeTraitId,
  ColorTemperatureTraitId,
  ColorTraitId,
  StatusTraitId,
} from '#/devices/products/traitIds';
import { defaultStyleSheetFactory, useTheme } from '#/ui/theme/createThemedStyles';
import { getCommonValue, getEntity, type MemberValue } from '../groups/groupMembers';
import { useDeviceGroupState } from '../groups/useDeviceGroupState';
import { useDeviceGroupStateSelector, useGroupMembers } from '../groups/useDeviceGroupStateSelector';
import { useGroupConnectionStatus } from '../groups/useGroupConnectionStatus';
import { BrightnessComponent } from './BrightnessComponent';
import {
  BRIGHTNESS_OPTIONS,
  type Brightness,
  clampPercentage,
  getBrightnessLook,
  getPercentage,
} from './brightnessLook';
import type { SliderLook } from './Slider';
import { savePreset } from './savePreset';
import { getGroupMode, useGroupColorByColorMode } from './useGroupColorByColorMode';

/** The modes of a light. Purifiers can also report modes that only concern their fan. */
const LIGHT_MODES: readonly unknown[] = Object.values(LampColorMode);

const BATCH_OPTIONS = { ...BRIGHTNESS_OPTIONS, isBatchChange: true };

interface BrightnessGroupControlProps extends SliderLook {
  /** The id of a device group or room. */
  entityId: string;
  /** The mode of the tab that the control is on. Missing on tiles. */
  lampMode?: LampColorMode;
}

/** Sets all lamps to the same brightness. */
export function BrightnessGroupControl({ entityId, lampMode, ...look }: BrightnessGroupControlProps) {
  const { t } = useTranslation();
  const [, theme] = useTheme(defaultStyleSheetFactory);
  const entity = useSelector(getEntity(entityId));
  const colors = useGroupMembers(entityId, ColorTraitId);
  const temperatures = useGroupMembers(entityId, ColorTemperatureTraitId);
  const [, modes] = useDeviceGroupStateSelector(entityId, ColorModeTraitId);
  const [, powers] = useDeviceGroupStateSelector(entityId, StatusTraitId);
  const [, setBrightness, brightnesses] = useDeviceGroupState<Brightness>(
    entityId,
    BrightnessTraitId,
    undefined,
    BATCH_OPTIONS,
  );
  const groupColor = useGroupColorByColorMode(entityId);

  const isConnected = isReachable(useGroupConnectionStatus({ devices: colors.targets }));
  const isOn = powers.some(({ value }) => value === DevicePowerStatus.ON);
  const sum = brightnesses.reduce((total, { value }) => total + getPercentage(value), 0);
  const shown = Math.round(sum / brightnesses.length) || DarkestBrightness.percentage;
  const color = getCommonValue(colors.values, undefined) as RGBColor | undefined;
  const temperature = getCommonValue(temperatures.values, undefined) as number | undefined;

  const isColorTab = lampMode === LampColorMode.RGB;
  const isWhiteTab = lampMode === LampColorMode.CCT;
  const white = getColorByKelvin(temperature ?? DefaultColorTemperature, 'rgb');
  const shownColor = isColorTab ? (color ?? DefaultRGBColor) : isWhiteTab ? white : groupColor;
  /** The values to send together with the brightness, so that each lamp keeps its own colour or temperature. */
  const kept = isColorTab ? colors : isWhiteTab ? temperatures : undefined;

  const change = (difference: number) => {
    const brightness = { percentage: clampPercentage(Math.round(shown + difference)) };
    setBrightness(
      brightnesses.map(({ localDeviceId }) => {
        const getOwn = (members: readonly MemberValue[] = []) =>
          members.find((member) => member.localDeviceId === localDeviceId)?.value;
        const mode = getOwn(modes);
        // If a lamp is in another mode, the colour or temperature would switch it to this tab's mode.
        const isOther = mode !== lampMode && LIGHT_MODES.includes(mode);
        const own = isOther ? undefined : getOwn(kept?.values);
        const additional = kept?.messageKey && own !== undefined ? { [kept.messageKey]: own } : undefined;
        return { localDeviceId, value: brightness, additional };
      }),
    );
    const representative = entity && getDeviceGroupInfo(entity).localDeviceId;
    savePreset(
      representative,
      getGroupMode(modes),
      (before) =>
        before && {
          ...before,
          ...(before.color
            ? { color: color ?? before.color }
            : { temperature: temperature ?? before.temperature }),
          brightness,
        },
    );
  };

  return (
    <BrightnessComponent
      {...look}
      {...getBrightnessLook(theme, shownColor, isOn && isConnected)}
      accessibilityLabel={[entity?.name, t('device:brightness')].filter(truthy).join(', ')}
      value={shown}
      enabled={isConnected}
      relativeChange
      onChange={change}
    />
  );
}
