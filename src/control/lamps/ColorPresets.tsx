import { useDispatch, useSelector } from 'react-redux';
import type { RGBColor } from '#/core/colors/colors';
import { deviceActions, getDeviceState } from '#/devices/devicesSlice';
import { getEffects } from '#/devices/effects/effectsSlice';
import { LampColorMode } from '#/devices/lampColorMode';
import { ActiveSceneTraitId, ColorTemperatureTraitId, ColorTraitId } from '#/devices/products/traitIds';
import { useDeviceState, useDeviceStateSetter } from '../useDeviceState';
import { ColorCircle } from './ColorCircle';
import {
  COLOR_OPTIONS,
  countChange,
  type PresetCircleProps,
  TEMPERATURE_OPTIONS,
  withMode,
} from './presetCircle';
import { getSlotKey } from './presetSlots';

interface ColorPresetsProps extends PresetCircleProps {
  localDeviceId: string;
}

/** Sets one lamp to a preset. */
export function ColorPresets({ localDeviceId, ...preset }: ColorPresetsProps) {
  const { mode, color, temperature, brightness, presetIndex, name } = preset;
  const dispatch = useDispatch();
  const slotKey = getSlotKey(mode);
  const activeSlot = useSelector(getDeviceState(localDeviceId, slotKey, 0));
  const effects = useSelector(getEffects);
  const setColor = useDeviceStateSetter<RGBColor>(localDeviceId, ColorTraitId, COLOR_OPTIONS);
  const setTemperature = useDeviceStateSetter<number>(
    localDeviceId,
    ColorTemperatureTraitId,
    TEMPERATURE_OPTIONS,
  );
  const [scene, setScene] = useDeviceState<string | undefined>(localDeviceId, ActiveSceneTraitId, undefined);

  const choose = () => {
    const isFirst = countChange(preset);
    dispatch(deviceActions.setDeviceState({ localDeviceId, key: slotKey, state: presetIndex }));
    if (color) void setColor(color, withMode(brightness, isFirst && LampColorMode.RGB));
    if (temperature) void setTemperature(temperature, withMode(brightness, isFirst && LampColorMode.CCT));
    const sceneId = Number.parseInt(String(scene), 10);
    if (isFirst && effects.some(({ id }) => id === sceneId)) void setScene('0');
  };
  return (
    <ColorCircle
      {...{ mode, color, temperature, name }}
      isActive={activeSlot === presetIndex}
      onPress={choose}
    />
  );
}
