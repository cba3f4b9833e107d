import { dispatch, getState } from '#/core/store/storeAccess';
import { getDeviceState } from '#/devices/devicesSlice';
import { LampColorMode } from '#/devices/lampColorMode';
import { getSlotKey } from './presetSlots';
import { getPresetBySlot, type LampPreset, presetsActions } from './presetsSlice';

/** Saves the light of a lamp in the preset that was last chosen for it. Scenes aren't saved in presets. */
export function savePreset(
  localDeviceId: string | undefined,
  mode: LampColorMode | undefined,
  /** Returns the new preset, or undefined to keep the old one. `before` is missing if the stored list is damaged. */
  update: (before: LampPreset | undefined) => Omit<LampPreset, 'mode'> | undefined,
): void {
  if (mode !== LampColorMode.RGB && mode !== LampColorMode.CCT) return;
  const slot = getDeviceState(localDeviceId, getSlotKey(mode), 0)(getState()) ?? 0;
  const preset = update(getPresetBySlot(slot, mode)(getState()));
  if (!preset) return;
  const change = { slot, preset: { ...preset, mode } };
  dispatch(
    mode === LampColorMode.RGB
      ? presetsActions.changeColorPreset(change)
      : presetsActions.changeTemperaturePreset(change),
  );
}
