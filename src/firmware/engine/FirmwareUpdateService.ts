import type { FirmwareReport } from '#/communication/clients/firmwareReports';
import { logger } from '#/core/logging/logger';
import { describeFailure } from '#/core/requests/request';
import type { DeviceRecord, UpdateState } from '#/devices/devicesSlice';
import type { PluginUpdateResult } from './BaseFirmwareUpdatePlugin';
import type { BaseFirmwareUpdateStrategy, SpecificTargetUpdate } from './BaseFirmwareUpdateStrategy';
import { FirmwareUpdateStrategyFactory } from './FirmwareUpdateStrategyFactory';
import type { UpdateInfo, UpdateUtils } from './updateInfo';

const TAG = 'FirmwareUpdateService';

/** Leaves the work to the strategy of the device's type; a failure is the caller's to deal with. */
async function ask<T>(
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

/** Leads to the firmware of any device, and logs what comes of it. */
export const FirmwareUpdateService = {
  /** What the cloud offers the device, or nothing. */
  checkUpdate: (device: DeviceRecord): Promise<UpdateInfo[] | undefined> =>
    ask('checkUpdate', device, (strategy) => strategy.checkUpdate(device)),

  /** Takes the word of a device, or of the cloud for it, on the version that it runs. */
  processUpdateResultFromEvent: (report: FirmwareReport): Promise<void> =>
    ask('processUpdateResultFromEvent', report.device, (strategy) =>
      strategy.processUpdateResultFromEvent(report),
    ),

  /** Installs what the queue holds for a device; answers how it ended, or nothing when that shows later. */
  async processQueueItemUpdate(
    localDeviceId: string,
    updateInfoList: readonly UpdateInfo[],
    updateUtils: UpdateUtils,
  ): Promise<UpdateState | undefined> {
    if (updateInfoList.length === 0) return undefined;
    const device = updateUtils.getDeviceSnapshot(localDeviceId);
    if (!device) throw new Error(`Cannot get device snapshot for: ${localDeviceId}`);
    return ask('processQueueItemUpdate', device, (strategy) =>
      strategy.processQueueItemUpdate(localDeviceId, updateInfoList, updateUtils),
    );
  },

  processSpecificTargetUpdate: (update: SpecificTargetUpdate): Promise<PluginUpdateResult | undefined> =>
    ask('processSpecificTargetUpdate', update.device, (strategy) =>
      strategy.processSpecificTargetUpdate(update),
    ),

  /** Settles an update whose time is over. */
  handleUpdateTimeout: (device: DeviceRecord, updateUtils: UpdateUtils): Promise<void> =>
    ask('handleUpdateTimeout', device, (strategy) => strategy.handleUpdateTimeout(device, updateUtils)),
};
