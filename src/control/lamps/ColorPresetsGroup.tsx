import { useDispatch, useSelector } from 'react-redux';
import type { RGBColor } from '#/core/colors/colors';
import { deviceActions, getDeviceState } from '#/devices/devicesSlice';
import { LampColorMode } from '#/devices/lampColorMode';
import { ColorTemperatureTraitId, ColorTraitId } from '#/devices/products/traitIds';
import { getEntity } from '../groups/groupMembers';
import { useDeviceGroupState } from '../groups/useDeviceGroupState';
import { ColorCircle } from './ColorCircle';
import {
  COLOR_OPTIONS,
  countChange,
  type PresetCircleProps,
  TEMPERATURE_OPTIONS,
  withMode,
} from './presetCircle';
import { getSlotKey } from './presetSlots';

interface ColorPresetsGroupProps extends PresetCircleProps {
  /** Of a device group or a room. */
  entityId: string;
  /** Tells that the lamps are still changing. */
  setIsEditing?(isEditing: boolean): void;
}

/** Sets all lamps of a group or room to a preset. */
export function ColorPresetsGroup({ entityId, setIsEditing, ...preset }: ColorPresetsGroupProps) {
  const { mode, color, temperature, brightness, presetIndex, name } = preset;
  const dispatch = useDispatch();
  const slotKey = getSlotKey(mode);
  const members = useSelector(getEntity(entityId))?.devices ?? [];
  const activeSlot = useSelector(getDeviceState(members[0]?.localDeviceId, slotKey, 0));
  const [, setColor] = useDeviceGroupState<RGBColor>(entityId, ColorTraitId, undefined, COLOR_OPTIONS);
  const [, setTemperature] = useDeviceGroupState<number>(
    entityId,
    ColorTemperatureTraitId,
    undefined,
    TEMPERATURE_OPTIONS,
  );
  if (members.length === 0) return null;

  const choose = () => {
    const isFirst = countChange(preset);
    if (setIsEditing) {
      setIsEditing(true);
      setTimeout(() => setIsEditing(false), members.length * (isFirst ? 700 : 350));
    }
    for (const { localDeviceId } of members) {
      dispatch(deviceActions.setDeviceState({ localDeviceId, key: slotKey, state: presetIndex }));
    }
    if (color) setColor(color, withMode(brightness, isFirst && LampColorMode.RGB));
    if (temperature) setTemperature(temperature, withMode(brightness, isFirst && LampColorMode.CCT));
  };
  return (
    <ColorCircle
      {...{ mode, color, temperature, name }}
      isActive={activeSlot === presetIndex}
      onPress={choose}
    />
  );
}
