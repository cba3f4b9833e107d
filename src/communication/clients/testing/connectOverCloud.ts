import { vi } from 'vitest';
import { RequestFailure } from '#/core/requests/request';
import type { DeviceRecord } from '#/devices/devicesSlice';
import { CloudClient } from '../CloudClient';
import { ClientVariants } from '../clientOptions';
import type { CloudDeviceApi } from '../cloudDeviceApi';
import { recordReports } from './recordReports';

const refusal = new RequestFailure('Request failed with status code 404', 'http://cloud/device/x/state');

/** Creates a client with a simulated cloud. Requests that have no entry in `answers` fail. */
export function connectOverCloud(
  record: DeviceRecord,
  answers: Partial<Record<keyof CloudDeviceApi, unknown>> = {},
) {
  /** Some operations return the answer, or throw. */
  const answerOrThrow = (operation: keyof CloudDeviceApi) =>
    vi.fn(async (..._request: unknown[]) => {
      if (operation in answers) return answers[operation];
      throw refusal;
    });
  /** Others return an object with the answer or the error. */
  const answerOrError = (operation: keyof CloudDeviceApi) =>
    vi.fn(async (..._request: unknown[]) =>
      operation in answers ? { data: answers[operation] } : { error: refusal },
    );
  const cloud = {
    setDeviceState: answerOrThrow('setDeviceState'),
    sendCommand: answerOrThrow('sendCommand'),
    sendRestCommand: answerOrThrow('sendRestCommand'),
    getDeviceState: answerOrError('getDeviceState'),
    getDevicePing: answerOrError('getDevicePing'),
    getDeviceInfo: answerOrError('getDeviceInfo'),
    updateFW: answerOrError('updateFW'),
  };
  const { callbacks, ...reports } = recordReports();
  // As in the app, a client is released after it has disconnected.
  const onDisconnect = vi.fn((..._: unknown[]) => client.release());
  const onConnectionStatusResponse = vi.fn();
  const client: CloudClient = new CloudClient({
    variant: ClientVariants.CLOUD,
    device: record,
    nativeClient: cloud as unknown as CloudDeviceApi,
    ...callbacks,
    onDisconnect,
    onConnectionStatusResponse,
  });
  return { client, cloud, onDisconnect, onConnectionStatusResponse, ...reports };
}
