import { homeTime } from '#/core/homeTime';
import { getState } from '#/core/store/storeAccess';
import { type DeviceRecord, getDeviceList, UpdateState } from '#/devices/devicesSlice';
import { FirmwareUpdateService } from './engine/FirmwareUpdateService';
import { updateUtils } from './updateUtils';

const LOOK_EVERY_MS = 1000;

const isOverdue = ({ updateState, firmwareUpdateRunningUntil: until }: DeviceRecord): boolean =>
  updateState === UpdateState.Installing && Boolean(until) && homeTime() >= until!;

/**
 * Asks how an update ended once its time is over, whether or not anybody looks at its row: until then all
 * updates are closed to the user, and the phone doesn't sleep. Ends with the returned function.
 */
export function watchDeadlines(): () => void {
  const asked = new Set<string>();
  function look() {
    for (const device of getDeviceList(getState()).filter(isOverdue)) {
      const { localDeviceId } = device;
      if (asked.has(localDeviceId)) continue;
      asked.add(localDeviceId);
      FirmwareUpdateService.handleUpdateTimeout(device, updateUtils)
        .catch(() => {}) // the service has logged it
        .finally(() => asked.delete(localDeviceId));
    }
  }
  look();
  const timer = setInterval(look, LOOK_EVERY_MS);
  return () => clearInterval(timer);
}
