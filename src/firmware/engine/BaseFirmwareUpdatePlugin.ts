import { type Connection, ConnectionType } from '#/communication/connections/connection';
import type { SendOptions } from '#/communication/messages/deviceMessage';
import { asFileName } from '#/core/downloadedFiles';
import { logger } from '#/core/logging/logger';
import { describeFailure, requestJson } from '#/core/requests/request';
import { sleep } from '#/core/time';
import { UpdateState, type UpdateTarget } from '#/devices/devicesSlice';
import { documents } from '#/platform/documents';
import { downloadFile } from '#/platform/http';
import { httpServerManager } from '../fileServer/httpServerManager';
import { UPDATE_DURATION_IN_MS, type UpdateUtils } from './updateInfo';

export interface PluginUpdateRequest {
  localDeviceId: string;
  firmwareImageId: string;
  firmwareVersion: string;
  /** The cloud's link to the image. */
  downloadUrl: string;
}

export interface PluginUpdateResult {
  /** Absent when the outcome shows later. */
  response?: { updateState: UpdateState };
  target: UpdateTarget;
}

interface HealthCheckResult {
  origin: string;
  healthCheckResponse: unknown;
  serverSessionToken: string;
}

/** A device that restarts just now is soon back. */
const RETURN_MS = 10_000;
const PROGRESS_STEP = 20;
/** The device still has to install the image in the time of the update; after this it fetches it by itself. */
const DOWNLOAD_MS = UPDATE_DURATION_IN_MS / 2;

/** Gets an image to one kind of chip: from this phone where the device can reach it, else from the cloud. */
export abstract class BaseFirmwareUpdatePlugin {
  abstract readonly target: UpdateTarget;

  /** Has the device fetch the image from the link. */
  protected abstract order(
    connection: Connection,
    link: string,
    options?: SendOptions,
  ): Promise<PluginUpdateResult['response']>;

  canExecute(target: string): boolean {
    return target === this.target;
  }

  /** Never fails: what goes wrong is an "ERROR". */
  async execute(
    request: PluginUpdateRequest,
    { getConnection }: Pick<UpdateUtils, 'getConnection'>,
    options?: SendOptions,
  ): Promise<PluginUpdateResult> {
    const { localDeviceId, firmwareVersion } = request;
    const { target } = this;
    try {
      this.log(`Starting firmware update for device: ${localDeviceId}`, firmwareVersion);
      const connection = getConnection(localDeviceId);
      if (!connection) throw new Error(`No device connection found for ${localDeviceId}`);
      const link = await this.#findLink(connection, request);
      const response = await this.order(connection, link, options);
      this.log(`firmware update of ${localDeviceId}:`, response?.updateState ?? 'the outcome shows later');
      return { response, target };
    } catch (error) {
      this.log(`firmware update error for ${localDeviceId}`, describeFailure(error));
      return { response: { updateState: UpdateState.Error }, target };
    }
  }

  async #findLink({ type }: Connection, request: PluginUpdateRequest): Promise<string> {
    const { downloadUrl, firmwareImageId } = request;
    // From elsewhere the device can't reach this phone.
    if (type === ConnectionType.cloud) return downloadUrl;
    const fileName = asFileName(firmwareImageId);
    const isDownloaded = await this.downloadFirmware(downloadUrl, fileName);
    const { origin, healthCheckResponse, serverSessionToken } = await this.performLocalServerHealthCheck();
    const isServed = Boolean(isDownloaded && origin && healthCheckResponse);
    this.log(isServed ? 'Using local server for firmware update' : 'Using remote server for firmware update');
    return isServed ? `${origin}/${fileName}?token=${serverSessionToken}` : downloadUrl;
  }

  /** Whether this phone's file server answers. One that doesn't run has no token. */
  async performLocalServerHealthCheck(): Promise<HealthCheckResult> {
    const serverSessionToken = httpServerManager.getSessionToken();
    const result = { origin: '', healthCheckResponse: undefined, serverSessionToken };
    if (!serverSessionToken || !httpServerManager.isPingReady()) return result;
    const origin = httpServerManager.getOrigin();
    try {
      const url = `${origin}/ping.json?token=${serverSessionToken}`;
      return { ...result, origin, healthCheckResponse: (await requestJson({ method: 'GET', url })).data };
    } catch (error) {
      this.log('error', describeFailure(error));
      return { ...result, origin };
    }
  }

  /** Whether the image lies in the documents folder afterwards; one that does is not loaded again. */
  async downloadFirmware(downloadUrl: string, fileName: string): Promise<boolean> {
    try {
      if (await documents.exists(fileName)) {
        this.log('FILE ALREADY EXISTS', fileName);
        return true;
      }
      this.log('DOWNLOAD STARTING', downloadUrl);
      let told = 0;
      const onProgress = (received: number, total: number | null) => {
        const percentage = total ? (100 * received) / total : 0;
        if (percentage < told + PROGRESS_STEP) return;
        told = percentage;
        this.log('DOWNLOAD PROGRESS', `${received}/${total}`);
      };
      const url = downloadUrl.replace(/^http:/, 'https:');
      const request = { method: 'GET', url, timeout: DOWNLOAD_MS };
      const { status } = await downloadFile(request, fileName, { onProgress });
      this.log('DOWNLOAD FINISHED', status);
      return status >= 200 && status < 300;
    } catch (error) {
      this.log('DOWNLOAD ERROR', describeFailure(error));
      return false;
    }
  }

  /** Answers nothing for a device whose outcome only shows once it is back. Never fails. */
  protected async updateDeviceFirmware(
    { type, client }: Connection,
    link: string,
  ): Promise<PluginUpdateResult['response']> {
    try {
      if (!client?.getSystemInfoLegacy) {
        void client?.updateFW(link); // its link ends with the order
        return undefined;
      }
      if (type === ConnectionType.local) {
        const { error } = (await client.getSystemInfoLegacy()) ?? {};
        if (error && describeFailure(error).message === 'Network Error') await sleep(RETURN_MS);
      }
      return await client.updateFW(link);
    } catch (error) {
      this.log('error', describeFailure(error));
      return undefined;
    }
  }

  protected log(text: string, ...values: unknown[]): void {
    logger.log(`FirmwareUpdatePlugin ${this.target}`, text, ...values);
  }
}
