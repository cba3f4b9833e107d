import { cloudTime } from '#/core/cloudTime';
import { getState } from '#/core/store/storeAccess';
import { type DeviceRecord, getDeviceList, UpdateState } from '#/devices/devicesSlice';
import { FirmwareUpdateService } from './engine/FirmwareUpdateService';
import { updateUtils } from './updateUtils';

const CHECK_INTERVAL_MS = 1000;

const isOverdue = ({ updateState, firmwareUpdateRunningUntil: until }: DeviceRecord): boolean =>
  updateState === UpdateState.Installing && Boolean(until) && cloudTime() >= until!;

/**
 * Requests the result of each update that has reached its deadline, even if no screen shows the update. Until the
 * result is known, the user can't start other updates, and the phone doesn't sleep. Returns a function that stops the
 * checks.
 */
export function watchDeadlines(): () => void {
  const inFlight = new Set<string>();
  function checkDeadlines() {
    for (const device of getDeviceList(getState()).filter(isOverdue)) {
      const { localDeviceId } = device;
      if (inFlight.has(localDeviceId)) continue;
      inFlight.add(localDeviceId);
      FirmwareUpdateService.handleUpdateTimeout(device, updateUtils)
        .catch(() => {}) // already logged by the service
        .finally(() => inFlight.delete(localDeviceId));
    }
  }
  checkDeadlines();
  const timer = setInterval(checkDeadlines, CHECK_INTERVAL_MS);
  return () => clearInterval(timer);
}
