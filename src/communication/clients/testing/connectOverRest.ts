import { vi } from 'vitest';
import { RequestFailure } from '#/core/requests/request';
import type { DeviceRecord } from '#/devices/devicesSlice';
import { ClientVariants, type LocalRestClientOptions } from '../clientOptions';
import { LocalRestClient } from '../LocalRestClient';
import type { LocalRestApi } from '../localRestApi';
import { recordLinkReports, recordReports } from './recordReports';

export const ipAddress = '127.0.20.3';

/** How a request fails if the device doesn't answer. */
export const noAnswer = new RequestFailure('Network Error', `http://${ipAddress}:3333/api/v1/system/command`);

/** What a device answers to each kind of request. Requests without an entry, or with `noAnswer`, get no answer. */
interface DeviceAnswers {
  ping?: unknown;
  readState?: unknown;
  readSystemInfo?: unknown;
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
  const requests: (keyof DeviceAnswers)[] = [];
  const isAnswered = (request: keyof DeviceAnswers) => request in answers && answers[request] !== noAnswer;
  /** Most requests return the answer, or throw. */
  const answerOrThrow = (request: keyof DeviceAnswers) =>
    vi.fn(async (..._request: unknown[]) => {
      requests.push(request);
      if (isAnswered(request)) return answers[request];
      throw noAnswer;
    });
  /** Others return an object with the answer or the error. */
  const answerOrError = (request: keyof DeviceAnswers) =>
    vi.fn(async (..._request: unknown[]) => {
      requests.push(request);
      return isAnswered(request) ? { data: answers[request] } : { error: noAnswer };
    });
  const device = {
    ping: answerOrThrow('ping'),
    readState: answerOrThrow('readState'),
    readSystemInfo: answerOrError('readSystemInfo'),
    write: answerOrThrow('write'),
    sendCommand: answerOrThrow('sendCommand'),
    readPath: answerOrThrow('readPath'),
    update: answerOrError('update'),
  };
  const api: Record<keyof LocalRestApi, unknown> = {
    getDevicePingLocal: device.ping,
    getDeviceStateLocal: device.readState,
    getDeviceSystemInfoLegacy: device.readSystemInfo,
    sendCommandToDedicatedEndpoint: device.write,
    sendCommandLocal: device.sendCommand,
    readDataFromDedicatedEndpoint: device.readPath,
    updateFirmwareViaREST: device.update,
  };
  /** The route for messages that the device hasn't answered. */
  const cloud = {
    sendCommand: vi.fn(async (..._request: unknown[]): Promise<unknown> => ({ type: 'success' })),
    setDeviceState: vi.fn(async (..._request: unknown[]): Promise<unknown> => undefined),
  };
  const { callbacks, ...reports } = recordReports();
  const { linkCallbacks, linkReports } = recordLinkReports();
  const client = new LocalRestClient({
    variant: ClientVariants.LOCAL_REST,
    device: record,
    nativeClient: api as LocalRestApi,
    ...callbacks,
    ...linkCallbacks,
    fallBackApi: cloud,
    ipAddress,
    ...options,
  });
  /** `requests` lists the kinds of all requests to the device, in this order. */
  return { client, device, requests, cloud, linkReports, ...reports };
}
