import { vi } from 'vitest';
import { RequestFailure } from '#/core/requests/request';
import type { DeviceRecord } from '#/devices/devicesSlice';
import { CloudClient } from '../CloudClient';
import { ClientVariants } from '../clientOptions';
import type { CloudDeviceApi } from '../cloudDeviceApi';
import { recordLinkReports, recordReports } from './recordReports';

/** How a request fails if the cloud doesn't answer. */
export const noAnswer = new RequestFailure('Network Error', 'http://cloud/device/x/state');

/** What the cloud answers to each kind of request. Requests without an entry, or with `noAnswer`, get no answer. */
interface CloudAnswers {
  /** Changes the state. */
  write?: unknown;
  /** Sends any other command, for example to store a routine. */
  sendCommand?: unknown;
  readState?: unknown;
  /** Makes the cloud ping the device. */
  ping?: unknown;
  readSystemInfo?: unknown;
  update?: unknown;
}

/** Creates a client with a simulated cloud. */
export function connectOverCloud(record: DeviceRecord, answers: CloudAnswers = {}) {
  const requests: (keyof CloudAnswers)[] = [];
  const isAnswered = (request: keyof CloudAnswers) => request in answers && answers[request] !== noAnswer;
  /** Some operations return the answer, or throw. */
  const answerOrThrow = (request: keyof CloudAnswers) =>
    vi.fn(async (..._request: unknown[]) => {
      requests.push(request);
      if (isAnswered(request)) return answers[request];
      throw noAnswer;
    });
  /** Others return an object with the answer or the error. */
  const answerOrError = (request: keyof CloudAnswers) =>
    vi.fn(async (..._request: unknown[]) => {
      requests.push(request);
      return isAnswered(request) ? { data: answers[request] } : { error: noAnswer };
    });
  const cloud = {
    write: answerOrThrow('write'),
    sendCommand: answerOrThrow('sendCommand'),
    readState: answerOrError('readState'),
    ping: answerOrError('ping'),
    readSystemInfo: answerOrError('readSystemInfo'),
    update: answerOrError('update'),
  };
  const api: Record<keyof CloudDeviceApi, unknown> = {
    setDeviceState: cloud.write,
    sendCommand: cloud.sendCommand,
    getDeviceState: cloud.readState,
    getDevicePing: cloud.ping,
    getDeviceInfo: cloud.readSystemInfo,
    updateFW: cloud.update,
    sendRestCommand: undefined,
  };
  const { callbacks, ...reports } = recordReports();
  const { linkCallbacks, linkReports } = recordLinkReports();
  const client = new CloudClient({
    variant: ClientVariants.CLOUD,
    device: record,
    nativeClient: api as CloudDeviceApi,
    ...callbacks,
    ...linkCallbacks,
  });
  /** `requests` lists the kinds of all requests to the cloud, in this order. */
  return { client, cloud, requests, linkReports, ...reports };
}
