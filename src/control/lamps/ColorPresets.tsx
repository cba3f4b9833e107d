import { useDispatch, useSelector } from 'react-redux';
import type { RGBColor } from '#/core/colors/colors';
import { deviceActions, getDeviceState } from '#/devices/devicesSlice';
import { LampColorMode } from '#/devices/lampColorMode';
import { useDeviceStateSetter } from '../useDeviceState';
import { ColorCircle } from './ColorCircle';
import { type ChangeCounter, countChange } from './changeCounter';
import { lightColor, lightTemperature } from './lightProperties';
import { type PresetCircleProps, withMode } from './presetCircle';
import { getSlotKey } from './presetSlots';
import { useSceneEnd } from './useSceneEnd';

interface ColorPresetsProps extends PresetCircleProps, ChangeCounter {
  localDeviceId: string;
}

/** A button that sets one lamp to a preset. */
export function ColorPresets({ localDeviceId, ...preset }: ColorPresetsProps) {
  const { mode, color, temperature, brightness, presetIndex, name } = preset;
  const dispatch = useDispatch();
  const slotKey = getSlotKey(mode);
  const activeSlot = useSelector(getDeviceState(localDeviceId, slotKey, 0));
  const setColor = useDeviceStateSetter<RGBColor>(localDeviceId, lightColor.traitId, lightColor.options);
  const { traitId, options } = lightTemperature;
  const setTemperature = useDeviceStateSetter<number>(localDeviceId, traitId, options);
  const endScene = useSceneEnd(localDeviceId);

  const choose = () => {
    const isFirst = countChange(preset);
    dispatch(deviceActions.setDeviceState({ localDeviceId, key: slotKey, state: presetIndex }));
    if (color) void setColor(color, withMode(brightness, isFirst && LampColorMode.RGB));
    if (temperature) void setTemperature(temperature, withMode(brightness, isFirst && LampColorMode.CCT));
    if (isFirst) endScene();
  };
  return (
    <ColorCircle
      {...{ mode, color, temperature, name }}
      isActive={activeSlot === presetIndex}
      onPress={choose}
    />
  );
}
