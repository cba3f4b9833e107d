import { dispatch, getState } from '#/core/store/storeAccess';
import { getDeviceState } from '#/devices/devicesSlice';
import { LampColorMode } from '#/devices/lampColorMode';
import { getSlotKey } from './presetSlots';
import { getPresetBySlot, type LampPreset, presetsActions } from './presetsSlice';

/** Keeps what a lamp was set to in the preset that was last chosen for it; a scene belongs to none. */
export function savePreset(
  localDeviceId: string | undefined,
  mode: LampColorMode | undefined,
  /** Nothing to leave the preset as it is; it has none before in a list that was stored damaged. */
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
