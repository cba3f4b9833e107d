import { dispatch, getState } from '#/core/store/storeAccess';
import { getDeviceState } from '#/devices/devicesSlice';
import { LampColorMode } from '#/devices/lampColorMode';
import { getSlotKey } from './presetSlots';
import { getPresetBySlot, type LampPreset, presetsActions } from './presetsSlice';

/** Keeps what a lamp was set to in the preset that was last chosen for it; a scene belongs to none. */
export function savePreset(
  localDeviceId: string | undefined,
  mode: LampColorMode | undefined,
  update: (before: LampPreset) => Omit<LampPreset, 'mode'>,
): void {
  if (mode !== LampColorMode.RGB && mode !== LampColorMode.CCT) return;
  const slot = getDeviceState(localDeviceId, getSlotKey(mode), 0)(getState()) ?? 0;
  const before = getPresetBySlot(slot, mode)(getState());
  if (!before) return;
  const change = { slot, preset: { mode, ...update(before) } };
  dispatch(
    mode === LampColorMode.RGB
      ? presetsActions.changeColorPreset(change)
      : presetsActions.changeTemperaturePreset(change),
  );
}
