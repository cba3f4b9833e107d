import type { FirmwareReport } from '#/communication/clients/firmwareReports';
import { logger } from '#/core/logging/logger';
import { describeFailure } from '#/core/requests/request';
import type { DeviceRecord, UpdateState } from '#/devices/devicesSlice';
import type { PluginUpdateResult } from './BaseFirmwareUpdatePlugin';
import type { BaseFirmwareUpdateStrategy, SpecificTargetUpdate } from './BaseFirmwareUpdateStrategy';
import { FirmwareUpdateStrategyFactory } from './FirmwareUpdateStrategyFactory';
import type { UpdateInfo, UpdateUtils } from './updateInfo';

const TAG = 'FirmwareUpdateService';

/** Calls the strategy for the device's type, and logs the operation. Errors are logged and thrown again. */
async function runOperation<T>(
  operation: string,
  device: DeviceRecord,
  work: (strategy: BaseFirmwareUpdateStrategy) => T | Promise<T>,
): Promise<T> {
  logger.log(TAG, operation, device.localDeviceId);
  try {
    const answer = await work(FirmwareUpdateStrategyFactory.createStrategyFor(device));
    logger.log(TAG, operation, device.localDeviceId, 'completed');
    return answer;
  } catch (error) {
    logger.error(TAG, operation, device.localDeviceId, describeFailure(error));
    throw error;
  }
}

export const FirmwareUpdateService = {
  /** Resolves to the updates that the cloud offers for a device, or to undefined if there are none. */
  checkUpdate: (device: DeviceRecord): Promise<UpdateInfo[] | undefined> =>
    runOperation('checkUpdate', device, (strategy) => strategy.checkUpdate(device)),

  /** Handles a report about the version that a device runs, from the device itself or from the cloud. */
  processUpdateResultFromEvent: (report: FirmwareReport): Promise<void> =>
    runOperation('processUpdateResultFromEvent', report.device, (strategy) =>
      strategy.processUpdateResultFromEvent(report),
    ),

  /** Installs the queued updates of a device. Resolves to the result, or to undefined if it isn't known yet. */
  async processQueueItemUpdate(
    localDeviceId: string,
    updateInfoList: readonly UpdateInfo[],
    updateUtils: UpdateUtils,
  ): Promise<UpdateState | undefined> {
    if (updateInfoList.length === 0) return undefined;
    const device = updateUtils.getDeviceSnapshot(localDeviceId);
    if (!device) throw new Error(`Cannot get device snapshot for: ${localDeviceId}`);
    return runOperation('processQueueItemUpdate', device, (strategy) =>
      strategy.processQueueItemUpdate(localDeviceId, updateInfoList, updateUtils),
    );
  },

  processSpecificTargetUpdate: (update: SpecificTargetUpdate): Promise<PluginUpdateResult | undefined> =>
    runOperation('processSpecificTargetUpdate', update.device, (strategy) =>
      strategy.processSpecificTargetUpdate(update),
    ),

  /** Finds out the result of an update that has reached its deadline, and stores it. */
  handleUpdateTimeout: (device: DeviceRecord, updateUtils: UpdateUtils): Promise<void> =>
    runOperation('handleUpdateTimeout', device, (strategy) =>
      strategy.handleUpdateTimeout(device, updateUtils),
    ),
};
