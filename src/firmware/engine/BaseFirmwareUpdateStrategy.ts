import type { FirmwareReport } from '#/communication/clients/firmwareReports';
import { type Connection, ConnectionStatus } from '#/communication/connections/connection';
import { cloudTime } from '#/core/cloudTime';
import { logger } from '#/core/logging/logger';
import { appService, type FirmwareSummary } from '#/core/requests/appService';
import { RequestFailure } from '#/core/requests/request';
import { type DeviceRecord, type DeviceUpdate, UpdateState, type UpdateTarget } from '#/devices/devicesSlice';
import type { DeviceTypes } from '#/devices/products/deviceTypes';
import type { PluginUpdateResult } from './BaseFirmwareUpdatePlugin';
import { FirmwareUpdatePluginCollection } from './FirmwareUpdatePluginCollection';
import { settleAtDeadline, settleByReport } from './settleUpdate';
import {
  isSameVersion,
  UPDATE_DURATION_IN_MS,
  type UpdateInfo,
  type UpdateUtils,
  updateEnded,
} from './updateInfo';

type Writer = Pick<UpdateUtils, 'updateDevice'>;
type RunUtils = Writer & Pick<UpdateUtils, 'getConnection'>;

export interface SpecificTargetUpdate {
  device: DeviceRecord;
  updateTarget: UpdateTarget;
  fw: FirmwareSummary;
  updateUtils: RunUtils;
}

/**
 * Updates the firmware of one type of device. Each operation creates a new instance, so data that has to last is stored
 * in the device's record.
 */
export abstract class BaseFirmwareUpdateStrategy {
  abstract readonly deviceType: DeviceTypes;

  constructor(
    readonly deviceId: string,
    readonly pluginCollection = new FirmwareUpdatePluginCollection(),
  ) {}

  protected abstract getMainChip(device: DeviceRecord): UpdateTarget;
  /** Whether `updateTarget` is cleared in the device's record after an update. */
  protected abstract readonly clearsTarget: boolean;

  /** Resolves to the update that the cloud offers, or to undefined if there is none. Rejects if the request fails. */
  async checkUpdate(device: DeviceRecord): Promise<UpdateInfo[] | undefined> {
    const { productId, manufacturerId = '', hardwareRevision = '', firmwareVersion } = device;
    try {
      const latest = await appService.getLatestFirmware(
        productId,
        manufacturerId,
        hardwareRevision,
        firmwareVersion?.toLowerCase(),
      );
      // Any other version counts as an update, even an older one, because the cloud decides which version the device
      // should run.
      if (!latest.firmwareVersion || isSameVersion(latest.firmwareVersion, firmwareVersion)) {
        this.logUpdateEvent('no update available');
        return undefined;
      }
      return [await this.#describe(latest, this.getMainChip(device), firmwareVersion)];
    } catch (error) {
      // The cloud has no firmware for the device.
      if (error instanceof RequestFailure && error.answer?.status === 404) return undefined;
      throw error;
    }
  }

  /**
   * Installs the images one after the other. Resolves to the result, or to undefined if the device isn't connected or
   * the result isn't known yet.
   */
  async processQueueItemUpdate(
    localDeviceId: string,
    updateInfoList: readonly UpdateInfo[],
    utils: RunUtils,
  ): Promise<UpdateState | undefined> {
    if (!isConnected(utils.getConnection(localDeviceId))) return undefined;
    const results: [UpdateInfo, PluginUpdateResult][] = [];
    for (const info of updateInfoList) {
      const result = await this.#install(localDeviceId, info, utils);
      if (result) results.push([info, result]);
    }
    return this.#finish(localDeviceId, results, utils);
  }

  /** Installs a specific image on a specific chip. */
  async processSpecificTargetUpdate({
    device,
    updateTarget,
    fw,
    updateUtils,
  }: SpecificTargetUpdate): Promise<PluginUpdateResult | undefined> {
    const { localDeviceId, firmwareVersion, mcuFirmwareVersion } = device;
    if (!isConnected(updateUtils.getConnection(localDeviceId))) return undefined;
    this.logUpdateEvent('specific target update', fw.firmwareVersion);
    const installedVersion = updateTarget === 'mcu' ? mcuFirmwareVersion : firmwareVersion;
    const info = await this.#describe(fw, updateTarget, installedVersion);
    if (!info.latestFwDetails.firmwareImageUrl) throw new Error('Firmware image URL not found');
    const result = await this.#install(localDeviceId, info, updateUtils);
    if (!result) throw new Error(`No plugin found for update target ${updateTarget}`);
    this.#finish(localDeviceId, [[info, result]], updateUtils);
    return result;
  }

  processUpdateResultFromEvent(report: FirmwareReport): void {
    settleByReport(report);
  }

  handleUpdateTimeout(device: DeviceRecord, utils: UpdateUtils): Promise<void> {
    return settleAtDeadline(device, utils);
  }

  protected logUpdateEvent(message: string, data: unknown = ''): void {
    logger.log(`[${this.deviceType}:${this.deviceId}] ${message}`, data);
  }

  async #describe(
    latestFwSummary: FirmwareSummary,
    updateTarget: UpdateTarget,
    currentVersion: string | undefined,
  ): Promise<UpdateInfo> {
    const { firmwareVersion, firmwareImageId = '' } = latestFwSummary;
    const isSecondChip = updateTarget === 'mcu';
    const error: Partial<DeviceRecord> = {
      ...(this.clearsTarget && { updateTarget: '' }),
      firmwareUpdateTargetVersion: '',
      ...(isSecondChip && { mcuFirmwareUpdateTargetVersion: '' }),
    };
    return {
      available: true,
      latestFwSummary,
      latestFwDetails: await appService.getFirmwareDetails(firmwareImageId),
      updateTarget,
      currentVersion,
      preUpdateDeviceState: {
        updateTarget,
        firmwareUpdateTargetVersion: firmwareVersion,
        firmwareUpdateTriedVersion: firmwareVersion,
      },
      postUpdateDeviceState: {
        success: { ...error, [isSecondChip ? 'mcuFirmwareVersion' : 'firmwareVersion']: firmwareVersion },
        error,
      },
    };
  }

  /** Installs an image. Resolves to undefined if the image has no link or its chip isn't supported. */
  async #install(
    localDeviceId: string,
    { latestFwSummary, latestFwDetails, updateTarget, preUpdateDeviceState }: UpdateInfo,
    utils: RunUtils,
  ): Promise<PluginUpdateResult | undefined> {
    const { firmwareImageId, firmwareVersion = '' } = latestFwSummary;
    const { firmwareImageUrl: downloadUrl } = latestFwDetails;
    const plugin = this.pluginCollection.getPlugin(updateTarget);
    if (!plugin || !firmwareImageId || !downloadUrl) {
      this.logUpdateEvent('cannot install image', { updateTarget, firmwareImageId });
      return undefined;
    }
    this.updateStoredDeviceStateBeforePluginExecute(localDeviceId, preUpdateDeviceState, utils);
    return plugin.execute({ localDeviceId, firmwareImageId, firmwareVersion, downloadUrl }, utils);
  }

  protected updateStoredDeviceStateBeforePluginExecute(
    localDeviceId: string,
    preUpdateDeviceState: Partial<DeviceRecord>,
    { updateDevice }: Writer,
  ): void {
    const now = cloudTime();
    updateDevice({
      ...preUpdateDeviceState,
      debugId: 'updateDeviceFirmware - INSTALLING',
      localDeviceId,
      updateState: UpdateState.Installing,
      firmwareUpdateStartTimestamp: now,
      firmwareUpdateFailTimestamp: 0,
      firmwareUpdateRunningUntil: now + UPDATE_DURATION_IN_MS,
    });
  }

  /**
   * Stores the results of the installations in the device's record. Results that aren't known yet are stored later,
   * when the device reports its version or at the deadline.
   */
  #finish(
    localDeviceId: string,
    results: readonly [UpdateInfo, PluginUpdateResult][],
    { updateDevice }: Writer,
  ): UpdateState | undefined {
    const states = results.map(([, { response }]) => response?.updateState);
    const hasError = states.includes(UpdateState.Error);
    const isAllSuccess = states.length > 0 && states.every((state) => state === UpdateState.Installed);
    this.logUpdateEvent('RESULTS', { states, isAllSuccess, hasError });
    const change: DeviceUpdate = { localDeviceId };
    for (const [{ postUpdateDeviceState }, { response }] of results) {
      if (response?.updateState === UpdateState.Installed)
        Object.assign(change, postUpdateDeviceState.success);
      if (response?.updateState === UpdateState.Error) Object.assign(change, postUpdateDeviceState.error);
    }
    if (!hasError && !isAllSuccess) {
      if (Object.keys(change).length > 1) updateDevice(change);
      return undefined;
    }
    const updateState = hasError ? UpdateState.Error : UpdateState.Installed;
    const firmwareUpdateFailTimestamp = hasError ? Date.now() : 0;
    updateDevice({ ...change, ...updateEnded, updateState, firmwareUpdateFailTimestamp });
    return updateState;
  }
}

const isConnected = (connection: Connection | undefined): boolean =>
  connection?.status === ConnectionStatus.connected && connection.client !== undefined;
