import { vi } from 'vitest';
import { RequestFailure } from '#/core/requests/request';
import type { DeviceRecord } from '#/devices/devicesSlice';
import { ClientVariants, type LocalRestClientOptions } from '../clientOptions';
import { LocalRestClient } from '../LocalRestClient';
import type { LocalRestApi } from '../localRestApi';
import { recordReports } from './recordReports';

export const ipAddress = '127.0.20.3';

/** How a request fails if the device doesn't answer. */
export const noAnswer = new RequestFailure('Network Error', `http://${ipAddress}:3333/api/v1/system/command`);

/** What a device answers to each kind of request. Requests without an entry fail. */
interface DeviceAnswers {
  ping?: unknown;
  readState?: unknown;
  readVersion?: unknown;
  /** Changes the state. */
  write?: unknown;
  /** Sends any other command, for example to store a routine. */
  sendCommand?: unknown;
  /** Reads one of the device's own paths. */
  readPath?: unknown;
  update?: unknown;
}

/** Creates a client with a simulated device that serves requests. */
export function connectOverRest(
  record: DeviceRecord,
  answers: DeviceAnswers = {},
  options: Partial<LocalRestClientOptions> = {},
) {
  const answer = (request: keyof DeviceAnswers) =>
    vi.fn(async (..._request: unknown[]) => {
      if (request in answers) return answers[request];
      throw noAnswer;
    });
  const device = {
    ping: answer('ping'),
    readState: answer('readState'),
    readVersion: answer('readVersion'),
    write: answer('write'),
    sendCommand: answer('sendCommand'),
    readPath: answer('readPath'),
    update: answer('update'),
  };
  const api: Record<keyof LocalRestApi, unknown> = {
    getDevicePingLocal: device.ping,
    getDeviceStateLocal: device.readState,
    getDeviceSystemInfoLegacy: device.readVersion,
    sendCommandToDedicatedEndpoint: device.write,
    sendCommandLocal: device.sendCommand,
    readDataFromDedicatedEndpoint: device.readPath,
    updateFirmwareViaREST: device.update,
  };
  const cloud = {
    sendCommand: vi.fn(async () => ({ type: 'error', error: 'full' })),
    setDeviceState: vi.fn(async () => {}),
  };
  const { callbacks, ...reports } = recordReports();
  // As in the app, a client is released after it has disconnected.
  const onDisconnect = vi.fn((..._: unknown[]) => client.release());
  const onConnectionStatusResponse = vi.fn();
  const client: LocalRestClient = new LocalRestClient({
    variant: ClientVariants.LOCAL_REST,
    device: record,
    nativeClient: api as LocalRestApi,
    ...callbacks,
    onDisconnect,
    onConnectionStatusResponse,
    fallBackApi: cloud,
    ipAddress,
    ...options,
  });
  return { client, device, cloud, onDisconnect, onConnectionStatusResponse, ...reports };
}
