import { useDispatch, useSelector } from 'react-redux';
import type { RGBColor } from '#/core/colors/colors';
import { deviceActions, getDeviceState } from '#/devices/devicesSlice';
import { getDeviceGroupInfo } from '#/devices/groupRepresentative';
import { LampColorMode } from '#/devices/lampColorMode';
import { getEntity } from '../groups/groupMembers';
import { useDeviceGroupState } from '../groups/useDeviceGroupState';
import { ColorCircle } from './ColorCircle';
import { countGroupChange, type GroupChanges } from './changeCounter';
import { lightColor, lightTemperature } from './lightProperties';
import { type PresetCircleProps, withMode } from './presetCircle';
import { getSlotKey } from './presetSlots';

interface ColorPresetsGroupProps extends PresetCircleProps, GroupChanges {
  /** The id of a device group or room. */
  entityId: string;
}

/** A button that sets all lamps in a group or room to a preset. */
export function ColorPresetsGroup({ entityId, ...preset }: ColorPresetsGroupProps) {
  const { mode, color, temperature, brightness, presetIndex, name } = preset;
  const dispatch = useDispatch();
  const slotKey = getSlotKey(mode);
  const members = useSelector(getEntity(entityId))?.devices ?? [];
  const { localDeviceId: representative } = getDeviceGroupInfo({ devices: members });
  const activeSlot = useSelector(getDeviceState(representative, slotKey, 0));
  const { traitId, options } = lightTemperature;
  const [, setColor] = useDeviceGroupState<RGBColor>(
    entityId,
    lightColor.traitId,
    undefined,
    lightColor.options,
  );
  const [, setTemperature] = useDeviceGroupState<number>(entityId, traitId, undefined, options);
  if (members.length === 0) return null;

  const choose = () => {
    const isFirst = countGroupChange(preset, members.length);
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
