import { isConnected } from '#/communication/connections/findLink';
import { warnS } from '#/core/logging/log';
import { logger } from '#/core/logging/logger';
import { describeFailure } from '#/core/requests/request';
import { UpdateState } from '#/devices/devicesSlice';
import { FirmwareUpdateService } from '../engine/FirmwareUpdateService';
import { isWaiting, useUpdateQueueStore } from '../updateQueueStore';
import { updateUtils } from '../updateUtils';

const TAG = 'UpdateList';

/**
 * Brings the selected devices up to date, or all when none of them can be reached: one after the other, also
 * when the user has left the screen. A device that is away or already installing is left out.
 */
export async function runUpdates(): Promise<void> {
  const { getQueueItem, selectAll } = useUpdateQueueStore.getState();
  // What has just been installed stays in the list for a moment.
  const selected = () =>
    Object.values(useUpdateQueueStore.getState().queue).filter((item) => item.isSelected && isWaiting(item));
  if (!selected().some((item) => isConnected(item.localDeviceId))) selectAll();
  for (const { localDeviceId } of selected()) {
    if (getQueueItem(localDeviceId)?.isSelected) await updateDevice(localDeviceId);
  }
}

async function updateDevice(localDeviceId: string): Promise<void> {
  const { getQueueItem, refreshQueueItem, toggleQueueItemSelection } = useUpdateQueueStore.getState();
  const device = updateUtils.getDeviceSnapshot(localDeviceId);
  if (device && isConnected(localDeviceId) && device.updateState !== UpdateState.Installing) {
    const { updates = [] } = getQueueItem(localDeviceId) ?? {};
    try {
      const result = await FirmwareUpdateService.processQueueItemUpdate(localDeviceId, updates, updateUtils);
      logger.log(TAG, 'RESULT', result);
      // The queue lets go of what is installed.
      if (result === UpdateState.Installed) return;
      refreshQueueItem(device).catch((error) =>
        logger.error(TAG, 'Error refreshing queue item for device:', localDeviceId, describeFailure(error)),
      );
    } catch (error) {
      warnS(TAG, 'Failed to process update for', localDeviceId, describeFailure(error).message);
    }
  }
  if (getQueueItem(localDeviceId)?.isSelected) toggleQueueItemSelection(localDeviceId);
}
