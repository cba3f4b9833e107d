import type { FirmwareReport } from '#/communication/clients/firmwareReports';
import { type Connection, ConnectionStatus } from '#/communication/connections/connection';
import { homeTime } from '#/core/homeTime';
import { logger } from '#/core/logging/logger';
import { appService, type FirmwareSummary } from '#/core/requests/appService';
import { RequestFailure } from '#/core/requests/request';
import { type DeviceRecord, type DeviceUpdate, UpdateState, type UpdateTarget } from '#/devices/devicesSlice';
import type { DeviceTypes } from '#/devices/products/deviceTypes';
import type { PluginUpdateResult } from './BaseFirmwareUpdatePlugin';
import { FirmwareUpdatePluginCollection } from './FirmwareUpdatePluginCollection';
import { settleByQuestion, settleByReport } from './settleUpdate';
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

/** How devices of one type get their firmware. It lives for one call; all that lasts is on the record. */
export abstract class BaseFirmwareUpdateStrategy {
  abstract readonly deviceType: DeviceTypes;

  constructor(
    readonly deviceId: string,
    readonly pluginCollection = new FirmwareUpdatePluginCollection(),
  ) {}

  /** The chip that runs the device. */
  protected abstract chipOf(device: DeviceRecord): UpdateTarget;
  /** Whether the record no longer names the chip once its update has ended. */
  protected abstract readonly forgetsTarget: boolean;

  /** The image that the cloud offers, or nothing. Fails when the cloud can't be asked. */
  async checkUpdate(device: DeviceRecord): Promise<UpdateInfo[] | undefined> {
    const { productId, manufacturerId = '', hardwareRevision = '', firmwareVersion } = device;
    try {
      const latest = await appService.getLatestFirmware(
        productId,
        manufacturerId,
        hardwareRevision,
        firmwareVersion?.toLowerCase(),
      );
      // Any other version counts, be it newer or older: the cloud knows what the device shall run.
      if (!latest.firmwareVersion || isSameVersion(latest.firmwareVersion, firmwareVersion)) {
        this.logUpdateEvent('no update available');
        return undefined;
      }
      return [await this.#describe(latest, this.chipOf(device), firmwareVersion)];
    } catch (error) {
      // The cloud has no firmware for the device.
      if (error instanceof RequestFailure && error.answer?.status === 404) return undefined;
      throw error;
    }
  }

  /** Installs the images one after the other; answers how the record says it ended, or nothing while it goes on. */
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

  /** Installs a chosen image on a chosen chip. */
  async processSpecificTargetUpdate({
    device,
    updateTarget,
    fw,
    updateUtils,
  }: SpecificTargetUpdate): Promise<PluginUpdateResult | undefined> {
    const { localDeviceId, firmwareVersion, mcuFirmwareVersion } = device;
    if (!isConnected(updateUtils.getConnection(localDeviceId))) return undefined;
    this.logUpdateEvent('specific target update', fw.firmwareVersion);
    const runs = updateTarget === 'mcu' ? mcuFirmwareVersion : firmwareVersion;
    const info = await this.#describe(fw, updateTarget, runs);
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
    return settleByQuestion(device, utils);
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
      ...(this.forgetsTarget && { updateTarget: '' }),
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

  /** Nothing for an image that can't be installed: it has no link, or there is no way to its chip. */
  async #install(
    localDeviceId: string,
    { latestFwSummary, latestFwDetails, updateTarget, preUpdateDeviceState }: UpdateInfo,
    utils: RunUtils,
  ): Promise<PluginUpdateResult | undefined> {
    const { firmwareImageId, firmwareVersion = '' } = latestFwSummary;
    const { firmwareImageUrl: downloadUrl } = latestFwDetails;
    const plugin = this.pluginCollection.getPlugin(updateTarget);
    if (!plugin || !firmwareImageId || !downloadUrl) {
      this.logUpdateEvent('an image cannot be installed', { updateTarget, firmwareImageId });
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
    const now = homeTime();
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

  /** Writes what the chips have answered. Without a word of theirs, a report or the deadline settles the record. */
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
