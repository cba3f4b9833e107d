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
  /** The link to the firmware in the cloud. */
  downloadUrl: string;
}

export interface PluginUpdateResult {
  /** Missing if the result isn't known yet. */
  response?: { updateState: UpdateState };
  target: UpdateTarget;
}

interface HealthCheckResult {
  origin: string;
  healthCheckResponse: unknown;
  serverSessionToken: string;
}

/** How long to wait for a device that can't be reached, because it may be restarting. */
const RESTART_MS = 10_000;
const PROGRESS_STEP = 20;
/**
 * How long the phone may take to download an image. After that, the device gets the cloud's link instead. The rest of
 * the update's time is needed for the installation.
 */
const DOWNLOAD_TIMEOUT_MS = UPDATE_DURATION_IN_MS / 2;

/**
 * Installs firmware on one kind of chip. The device downloads the image from this phone if possible, and otherwise from
 * the cloud.
 */
export abstract class BaseFirmwareUpdatePlugin {
  abstract readonly target: UpdateTarget;

  /** Sends the command to install the image at this link. */
  protected abstract startInstallation(
    connection: Connection,
    link: string,
    options?: SendOptions,
  ): Promise<PluginUpdateResult['response']>;

  canExecute(target: string): boolean {
    return target === this.target;
  }

  /** Installs an image. Never rejects: after an error, the result is "ERROR". */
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
      const response = await this.startInstallation(connection, link, options);
      this.log(
        `firmware update of ${localDeviceId}:`,
        response?.updateState ?? 'the result is not known yet',
      );
      return { response, target };
    } catch (error) {
      this.log(`firmware update error for ${localDeviceId}`, describeFailure(error));
      return { response: { updateState: UpdateState.Error }, target };
    }
  }

  async #findLink({ type }: Connection, request: PluginUpdateRequest): Promise<string> {
    const { downloadUrl, firmwareImageId } = request;
    // A device that is connected through the cloud can't reach this phone.
    if (type === ConnectionType.cloud) return downloadUrl;
    const fileName = asFileName(firmwareImageId);
    const isDownloaded = await this.downloadFirmware(downloadUrl, fileName);
    const { origin, healthCheckResponse, serverSessionToken } = await this.performLocalServerHealthCheck();
    const isServed = Boolean(isDownloaded && origin && healthCheckResponse);
    this.log(isServed ? 'Using local server for firmware update' : 'Using remote server for firmware update');
    return isServed ? `${origin}/${fileName}?token=${serverSessionToken}` : downloadUrl;
  }

  /** This phone's file server only has a token while it is running. */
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

  /** Downloads an image to the documents folder, unless it is already there. Resolves to whether it is there now. */
  async downloadFirmware(downloadUrl: string, fileName: string): Promise<boolean> {
    try {
      if (await documents.exists(fileName)) {
        this.log('FILE ALREADY EXISTS', fileName);
        return true;
      }
      this.log('DOWNLOAD STARTING', downloadUrl);
      let loggedPercentage = 0;
      const onProgress = (received: number, total: number | null) => {
        const percentage = total ? (100 * received) / total : 0;
        if (percentage < loggedPercentage + PROGRESS_STEP) return;
        loggedPercentage = percentage;
        this.log('DOWNLOAD PROGRESS', `${received}/${total}`);
      };
      const url = downloadUrl.replace(/^http:/, 'https:');
      const request = { method: 'GET', url, timeout: DOWNLOAD_TIMEOUT_MS };
      const { status } = await downloadFile(request, fileName, { onProgress });
      this.log('DOWNLOAD FINISHED', status);
      return status >= 200 && status < 300;
    } catch (error) {
      this.log('DOWNLOAD ERROR', describeFailure(error));
      return false;
    }
  }

  /**
   * Sends the command to install an image. Resolves to undefined after an error, or if the result will only be known
   * later. Never rejects.
   */
  protected async updateDeviceFirmware(
    { type, client }: Connection,
    link: string,
  ): Promise<PluginUpdateResult['response']> {
    try {
      if (!client?.getSystemInfoLegacy) {
        void client?.updateFW(link); // the client only sends the command and then disconnects
        return undefined;
      }
      if (type === ConnectionType.local) {
        const { error } = (await client.getSystemInfoLegacy()) ?? {};
        if (error && describeFailure(error).message === 'Network Error') await sleep(RESTART_MS);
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
