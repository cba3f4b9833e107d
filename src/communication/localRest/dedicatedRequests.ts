/*
 * Chooses how data is read from and written to a device, depending on its product.
 * `dedicatedRequestsOf` picks one of two strategies: the base one knows a single key for reading
 * and sends writes as commands, while the fountain's has tables of paths. For a path outside its
 * tables, the fountain reads an empty list without a request and leaves writing to the base
 * strategy.
 */
import { logger } from '#/core/logging/logger';
import type { DeviceRecord } from '#/devices/devicesSlice';
import { IdentVariants } from '#/devices/products/productFamily';
import { connectionTimeouts } from '../connectionTimeouts';
import type { DeviceMessage } from '../messages/deviceMessage';
import { createLocalRestAPIHeaders, requestDevice, sendDeviceCommand, stamped } from './deviceRequest';

export interface ReadRequest {
  accessToken: string;
  ipAddress: string;
  path: string;
}

export interface WriteRequest extends ReadRequest {
  message: DeviceMessage | Uint8Array;
}

/** Reads and writes REST paths that differ between products. The `method` of a `RequestConfig` is ignored. */
interface DedicatedRequests {
  read(request: ReadRequest): Promise<unknown>;
  write(request: WriteRequest): Promise<unknown>;
}

/**
 * Callers of the base strategy pass a key, not a path: `segment_data` is read at
 * `device/segments`.
 */
const pathsByKey: Record<string, string> = { segment_data: 'device/segments' };

const base: DedicatedRequests = {
  async read({ accessToken, ipAddress, path: key }) {
    logger.log('getDeviceStateByCommand', key);
    // A plain lookup would also find inherited properties: `constructor` would give a function,
    // which is truthy and would end up in the URL.
    const path = Object.hasOwn(pathsByKey, key) ? pathsByKey[key] : undefined;
    if (!path) return [];
    return requestDevice({ method: 'GET', ipAddress, path, headers: createLocalRestAPIHeaders(accessToken) });
  },
  /** The path is ignored. */
  write: ({ accessToken, ipAddress, message }) =>
    sendDeviceCommand({
      ipAddress,
      headers: createLocalRestAPIHeaders(accessToken),
      command: stamped(message as DeviceMessage),
    }),
};

const fountainReads: readonly string[] = [
  'device/state',
  'device/settings',
  'device/error_log',
  'device/timer',
  'device/control',
  'device/calibration',
];

interface FountainWrite {
  /** By default, the message's `type` is removed. */
  keepsType?: boolean;
  /**
   * Replaces the JSON content type of the standard headers, for messages that are raw bytes.
   */
  contentType?: string;
  /**
   * In milliseconds. Without it, `requestDevice` applies its default for local requests.
   */
  timeout?: number;
}

const fountainWrites: Record<string, FountainWrite> = {
  'device/settings': {},
  'device/timer': { keepsType: true },
  'device/control': {},
  'device/calibration': {},
  'device/state': {},
  'device/mcu_upgrade': { keepsType: true, timeout: connectionTimeouts.imageUpload },
  'device/mcu_upgrade?target=water_tray': {
    keepsType: true,
    contentType: 'application/octet-stream',
    timeout: connectionTimeouts.imageUpload,
  },
};

/**
 * Builds a new object, so the caller's message keeps its `type`.
 */
const withoutType = ({ type: _type, ...message }: DeviceMessage): DeviceMessage => message;

const petFountain: DedicatedRequests = {
  async read({ accessToken, ipAddress, path }) {
    if (!fountainReads.includes(path)) return [];
    const headers = createLocalRestAPIHeaders(accessToken);
    const answer = await requestDevice({ method: 'GET', ipAddress, path, headers });
    // A falsy answer, as after an empty response, becomes an empty list for the state alone; the
    // other paths pass it on unchanged.
    return path === 'device/state' ? answer || [] : answer;
  },
  write(request) {
    const { accessToken, ipAddress, path, message } = request;
    const write = Object.hasOwn(fountainWrites, path) ? fountainWrites[path] : undefined;
    if (!write) return base.write(request);
    const headers = createLocalRestAPIHeaders(accessToken);
    // The headers are created anew for each call, so this change can't leak into other requests.
    if (write.contentType) headers['Content-Type'] = write.contentType;
    // Entries for binary data need `keepsType`, because `withoutType` would spread the bytes into
    // a plain object with their indices as keys.
    const body = write.keepsType ? message : withoutType(message as DeviceMessage);
    return requestDevice({ method: 'POST', ipAddress, path, headers, body, timeout: write.timeout });
  },
};

export const dedicatedRequestsOf = ({ productId }: DeviceRecord): DedicatedRequests =>
  productId.includes(IdentVariants.drinu) ? petFountain : base;
