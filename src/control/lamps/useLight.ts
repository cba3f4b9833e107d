/*
 * Connects a light control, such as one for colour or temperature, with a lamp or with a whole
 * group. The property says which trait is read and set, which mode belongs to it and where its
 * value goes in the preset. Choosing a value sets it, and the first change that the counter
 * reports also switches the mode and ends a running scene. Each chosen value is then saved as a
 * preset.
 */
import { useSelector } from 'react-redux';
import { DefaultBrightness } from '#/devices/defaults';
import { getDeviceGroupInfo } from '#/devices/groupRepresentative';
import { BrightnessTraitId } from '#/devices/products/traitIds';
import { getEntity } from '../groups/groupMembers';
import { useDeviceGroupState } from '../groups/useDeviceGroupState';
import { useDeviceGroupStateSelector } from '../groups/useDeviceGroupStateSelector';
import { useDeviceStateSelector, useDeviceStateSetter } from '../useDeviceState';
import type { Brightness } from './brightnessLook';
import { type ChangeCounter, countChange, countGroupChange, type GroupChanges } from './changeCounter';
import type { LightProperty } from './lightProperties';
import { savePreset } from './savePreset';
import { useGroupSceneEnd, useSceneEnd } from './useSceneEnd';

export function useLight<T>(
  localDeviceId: string,
  property: LightProperty<T>,
  changes: ChangeCounter,
): [value: T, choose: (value: T) => void] {
  const { mode, traitId, defaultValue, options, presetKey } = property;
  const value = useDeviceStateSelector<T>(localDeviceId, traitId, defaultValue);
  const setValue = useDeviceStateSetter<T>(localDeviceId, traitId, options);
  const brightness = useDeviceStateSelector<Brightness>(localDeviceId, BrightnessTraitId, DefaultBrightness);
  const endScene = useSceneEnd(localDeviceId);

  const choose = (next: T) => {
    // The count must be taken once per choice, because it decides about both the mode and the
    // scene below.
    const isFirst = countChange(changes);
    // Later changes carry only the value, as the mode was already sent with the first one.
    void setValue(next, isFirst ? { mode } : undefined);
    if (isFirst) endScene();
    // The preset combines the new value with the brightness from the last render.
    savePreset(localDeviceId, mode, () => ({ brightness, [presetKey]: next }));
  };
  return [value, choose];
}

/** Returns the values that the lamps in a group or room report, and the function that sets one for all of them. */
export function useGroupLight<T>(entityId: string, property: LightProperty<T>, changes: GroupChanges) {
  const { mode, traitId, presetKey } = property;
  // An unknown entity counts as a group without members.
  const members = useSelector(getEntity(entityId))?.devices ?? [];
  const [, setValue, values] = useDeviceGroupState<T>(entityId, traitId);
  const [brightness = DefaultBrightness] = useDeviceGroupStateSelector<Brightness>(
    entityId,
    BrightnessTraitId,
  );
  const endScene = useGroupSceneEnd(entityId);
  const { localDeviceId: representative } = getDeviceGroupInfo({ devices: members });

  const choose = (next: T) => {
    // Without a representative nothing is sent or saved, and the counter stays untouched.
    if (!representative) return;
    const isFirst = countGroupChange(changes, members.length);
    setValue(next, isFirst ? { mode } : undefined);
    if (isFirst) endScene();
    // The preset is saved for the representative only, not for each lamp in the group.
    savePreset(representative, mode, () => ({ brightness, [presetKey]: next }));
  };
  return { values, choose };
}
