import { useEffect } from 'react';
import { useTranslation } from 'react-i18next';
import { useSelector } from 'react-redux';
import { ConnectionStatus } from '#/communication/connections/connection';
import { useDeviceConnectionStatus } from '#/communication/connections/connectionReaders';
import { truthy } from '#/core/lists';
import { DarkestBrightness } from '#/devices/defaults';
import { getDeviceFieldByKey } from '#/devices/devicesSlice';
import { LampColorMode } from '#/devices/lampColorMode';
import { DevicePowerStatus } from '#/devices/products/deviceTypes';
import {
  BrightnessTraitId,
  ColorTemperatureTraitId,
  ColorTraitId,
  getLightPowerTraitId,
} from '#/devices/products/traitIds';
import { useDeviceStateMessageKey } from '#/devices/products/useDeviceStateMessageKey';
import { defaultStyleSheetFactory, useTheme } from '#/ui/theme/createThemedStyles';
import { useDeviceState, useDeviceStateSelector } from '../useDeviceState';
import { BrightnessComponent } from './BrightnessComponent';
import { BRIGHTNESS_OPTIONS, type Brightness, getBrightnessLook, getPercentage } from './brightnessLook';
import type { SliderLook } from './Slider';
import { savePreset } from './savePreset';
import { getLampColor, useLampLight } from './useLampColor';

interface BrightnessControlProps extends SliderLook {
  localDeviceId: string;
  /** The mode of the tab that the control is on. Missing on tiles. */
  lampMode?: LampColorMode;
  /** Needed for air purifiers, whose light is switched separately. */
  productId?: string;
}

export function BrightnessControl({ localDeviceId, lampMode, productId, ...look }: BrightnessControlProps) {
  const { t } = useTranslation();
  const [, colors] = useTheme(defaultStyleSheetFactory);
  const name = useSelector(getDeviceFieldByKey(localDeviceId, 'name'));
  const isOn =
    useDeviceStateSelector(localDeviceId, getLightPowerTraitId(productId)) === DevicePowerStatus.ON;
  const isConnected = useDeviceConnectionStatus(localDeviceId) === ConnectionStatus.connected;
  const light = useLampLight(localDeviceId);
  const { mode, color, temperature } = light;
  const colorKey = useDeviceStateMessageKey(localDeviceId, ColorTraitId);
  const temperatureKey = useDeviceStateMessageKey(localDeviceId, ColorTemperatureTraitId);
  const [reported, setBrightness] = useDeviceState<Brightness>(
    localDeviceId,
    BrightnessTraitId,
    DarkestBrightness,
    BRIGHTNESS_OPTIONS,
  );

  const write = (brightness: Brightness) => {
    const isColor = lampMode === LampColorMode.RGB;
    const isWhite = lampMode === LampColorMode.CCT;
    void setBrightness(
      brightness,
      isColor ? { [colorKey]: color } : isWhite ? { [temperatureKey]: temperature } : undefined,
    );
  };
  const isAtZero = isConnected && reported?.percentage === 0;
  useEffect(() => {
    if (isAtZero) write(DarkestBrightness);
  }, [isAtZero]);

  return (
    <BrightnessComponent
      {...look}
      {...getBrightnessLook(colors, getLampColor(light, lampMode), isOn && isConnected)}
      accessibilityLabel={[name, t('device:brightness')].filter(truthy).join(', ')}
      value={getPercentage(reported)}
      enabled={isConnected}
      onChange={(next) => {
        const brightness = { percentage: next };
        write(brightness);
        savePreset(localDeviceId, mode, () =>
          mode === LampColorMode.RGB ? { brightness, color } : { brightness, temperature },
        );
      }}
    />
  );
}
