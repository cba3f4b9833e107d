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
 * Updates the selected devices one after the other, even if the user leaves the screen. If no connected device is
 * selected, all devices are updated. Devices that aren't connected or are already installing are skipped.
 */
export async function runUpdates(): Promise<void> {
  const { getQueueItem, selectAll } = useUpdateQueueStore.getState();
  // Devices that have just been updated stay in the queue for a moment, but must not be updated again.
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
      // Installed updates are removed from the queue automatically.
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
