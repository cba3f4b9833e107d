import { z } from 'zod';
import { documents } from '#/platform/documents';
import { downloadFile } from '#/platform/http';
import { getImagePath } from '../downloadedFiles';
import { getApiEndpoint } from '../environment';
import { log } from '../logging/log';
import { logger } from '../logging/logger';
import { maybe } from '../maybe';
import { describeFailure, RequestFailure, requestJson } from './request';
import { encodeAsSegment, encodeForPath } from './requestPath';
import { type AppVariant, getI18nEndpoint } from './translationServers';

const firmwareSummarySchema = z.looseObject({
  firmwareVersion: maybe(z.string()),
  firmwareImageId: maybe(z.string()),
});
const firmwareDetailsSchema = z.looseObject({
  firmwareImageUrl: maybe(z.string()),
  versionNumber: maybe(z.string()),
});

export type FirmwareSummary = z.infer<typeof firmwareSummarySchema>;
export type FirmwareDetails = z.infer<typeof firmwareDetailsSchema>;

const requestId = () => ({ 'X-Request-Id': crypto.randomUUID() });
const fresh = () => ({ ...requestId(), 'Cache-Control': 'no-cache' });

async function get(url: string, headers: Record<string, string>, timeout?: number): Promise<unknown> {
  return (await requestJson({ method: 'GET', url, headers, timeout })).data;
}

/** The timeout for requests that the app can do without. */
const OPTIONAL_TIMEOUT_MS = 5_000;

const getFromCloud = async (path: string, headers = requestId(), timeout?: number) =>
  get(`${await getApiEndpoint()}${path}`, headers, timeout);

/** Returns the response, or undefined if the server reports that nothing has changed. */
async function unlessUnchanged(answer: Promise<unknown>): Promise<unknown> {
  try {
    return await answer;
  } catch (error) {
    if (!(error instanceof RequestFailure) || error.answer?.status !== 304) throw error;
    logger.log('appService', 'No update found');
    return undefined;
  }
}

const versionQuery = (version: string | undefined) =>
  version === undefined ? '' : `?deviceFirmwareVersion=${encodeURIComponent(version)}`;

async function save(url: string, path: string, timeout?: number): Promise<void> {
  const { status } = await downloadFile({ method: 'GET', url, timeout }, path);
  if (status < 200 || status > 299) throw new Error(`Download failed with status code ${status}`);
}

/** Requests that need no login. */
export const appService = {
  /** Returns the product's configuration, or undefined if it hasn't changed. */
  getDeviceConfig: async (productId: string): Promise<unknown> =>
    unlessUnchanged(
      getFromCloud(`/config/product/${encodeForPath(productId)}`, fresh(), OPTIONAL_TIMEOUT_MS),
    ),

  async getLatestFirmware(
    productId: string,
    manufacturerId: string,
    hardwareRevision: string,
    deviceFirmwareVersion?: string,
  ): Promise<FirmwareSummary> {
    const path = [productId, manufacturerId, hardwareRevision].map(encodeAsSegment).join('/');
    const answer = await getFromCloud(`/firmware/${path}${versionQuery(deviceFirmwareVersion)}`);
    return firmwareSummarySchema.parse(answer || {}); // some clouds return nothing if there is no firmware
  },

  async getFirmwareList(
    productId: string,
    hardwareRevision: string,
    deviceFirmwareVersion?: string,
  ): Promise<FirmwareSummary[]> {
    const path = `${encodeForPath(productId)}/${encodeForPath(hardwareRevision)}`;
    const query = versionQuery(deviceFirmwareVersion);
    const answer = await getFromCloud(`/firmware/listByProductId/${path}${query}`);
    return z.array(firmwareSummarySchema).parse(answer || []);
  },

  getFirmwareDetails: async (firmwareImageId: string): Promise<FirmwareDetails> =>
    firmwareDetailsSchema.parse(await getFromCloud(`/firmware/download/${encodeForPath(firmwareImageId)}`)),

  /**
   * Returns the remote app configuration without validating it. If the first address fails, the fallback is tried.
   * Returns undefined if the first address fails and there is no fallback.
   */
  async getAppConfig(url: string, fallbackUrl?: string): Promise<unknown> {
    const headers = fresh();
    try {
      return await get(url, headers);
    } catch (error) {
      log('getAppConfig', JSON.stringify(describeFailure(error)));
      return fallbackUrl ? get(fallbackUrl, headers) : undefined;
    }
  },

  /** Downloads a file to the documents folder. Never throws: if the download fails, it is repeated at a later start. */
  async downloadResourceFile(url?: string, path?: string): Promise<void> {
    if (!url || !path) return;
    try {
      await save(url, path);
      log('Download Successfull. File exists = ', await documents.exists(path));
    } catch (error) {
      log('downloadResourceFile', path, JSON.stringify(describeFailure(error)));
    }
  },

  /**
   * Downloads the background picture of a theme. Never throws, and has a timeout, since a login waits for it. Without
   * the picture, the theme shows the app's own.
   */
  async downloadBackgroundImage(url?: string, themeId?: string): Promise<void> {
    if (!url || !themeId) return;
    try {
      await save(url, getImagePath(themeId), 30_000);
    } catch (error) {
      logger.error('appService', 'downloadBackgroundImage', themeId, describeFailure(error));
    }
  },

  /** Returns a file from the variant's translation server, or undefined if it hasn't changed. */
  getTranslations: async (variant: AppVariant | undefined, path: string): Promise<unknown> =>
    unlessUnchanged(get(`${getI18nEndpoint(variant)}${path}`, fresh(), 10_000)),

  /** Whether the cloud responds in time. */
  checkInternetConnection: (): Promise<boolean> =>
    getFromCloud('/healthz', requestId(), OPTIONAL_TIMEOUT_MS).then(
      () => true,
      () => false,
    ),
};
