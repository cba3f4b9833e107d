import { ownEntry } from '#/core/ownEntry';
import { getState, subscribeToStore } from '#/core/store/storeAccess';
import { getDevices, UpdateState } from '#/devices/devicesSlice';
import { i18n } from '#/i18n/i18n';
import { announce } from '#/platform/announce';

const outcomes: Partial<Record<UpdateState, string>> = {
  [UpdateState.Installed]: 'setting:installed_update',
  [UpdateState.Error]: 'setting:fail_update',
};

/** Announces the results of updates to screen readers, whichever screen is open. Returns a function that stops this. */
export function announceUpdates(): () => void {
  let before = getDevices(getState());
  return subscribeToStore(() => {
    const devices = getDevices(getState());
    if (devices === before) return;
    const ended = Object.values(devices).flatMap(({ localDeviceId, name, updateState }) => {
      const outcome = updateState && outcomes[updateState];
      const wasRunning = ownEntry(before, localDeviceId)?.updateState === UpdateState.Installing;
      return outcome && wasRunning ? [`${name}: ${i18n.t(outcome)}`] : [];
    });
    before = devices;
    if (ended.length > 0) announce(ended.join(', '));
  });
}
