import { expect, vi } from 'vitest';
import { RequestFailure } from '#/core/requests/request';
import type { DeviceRecord } from '#/devices/devicesSlice';
import { CloudClient } from '../CloudClient';
import { type BaseClientOptions, ClientVariants, type LocalRestClientOptions } from '../clientOptions';
import type { CloudDeviceApi } from '../cloudDeviceApi';
import { LocalRestClient } from '../LocalRestClient';
import type { LocalRestApi } from '../localRestApi';
import { simulateApp } from './simulateApp';

/** Given as the answer to an operation, this makes it fail as if nothing had answered. */
export const noAnswer = new RequestFailure('Network Error', 'http://any-address');

/**
 * The answers to the operations of the app's API. If an answer is an error, such as `noAnswer`, the operation fails with
 * it. An operation that isn't listed makes the test fail.
 */
export type Answers<Api> = { [Operation in keyof Api]?: unknown };

/**
 * Connects a client to a simulated device that serves requests at home. The client sends a new state with
 * `sendCommandToDedicatedEndpoint`, and a command for the device's routines with `sendCommandLocal`. Creates a
 * new, empty store.
 */
export function connectOverRest(
  record: DeviceRecord,
  answers: Answers<LocalRestApi> = {},
  options: Partial<LocalRestClientOptions> = {},
) {
  const { requests, answerOrReject, answerOrReturnError } = createOperations(answers);
  const device = {
    getDevicePingLocal: answerOrReject('getDevicePingLocal'),
    getDeviceStateLocal: answerOrReject('getDeviceStateLocal'),
    getDeviceSystemInfoLegacy: answerOrReturnError('getDeviceSystemInfoLegacy'),
    sendCommandToDedicatedEndpoint: answerOrReject('sendCommandToDedicatedEndpoint'),
    sendCommandLocal: answerOrReject('sendCommandLocal'),
    readDataFromDedicatedEndpoint: answerOrReject('readDataFromDedicatedEndpoint'),
    updateFirmwareViaREST: answerOrReturnError('updateFirmwareViaREST'),
  };
  const { callbacks, fallBackApi, reports } = simulateApp();
  const { linkCallbacks, linkReports } = recordLinkReports();
  const client = new LocalRestClient({
    variant: ClientVariants.LOCAL_REST,
    device: record,
    nativeClient: device,
    ...callbacks,
    ...linkCallbacks,
    fallBackApi,
    ipAddress: '127.0.20.3',
    ...options,
  });
  /** `requests` lists the operations that the client has called, in this order. */
  return { client, device, requests, fallBackApi, linkReports, ...reports };
}

/**
 * Connects a client to a device through a simulated cloud. The client sends a new state with `setDeviceState`, and a
 * command for the device's routines with `sendCommand`. Creates a new, empty store.
 */
export function connectOverCloud(record: DeviceRecord, answers: Answers<CloudDeviceApi> = {}) {
  const { requests, answerOrReject, answerOrReturnError } = createOperations(answers);
  const cloud = {
    setDeviceState: answerOrReject('setDeviceState'),
    sendCommand: answerOrReject('sendCommand'),
    sendRestCommand: answerOrReject('sendRestCommand'),
    getDeviceState: answerOrReturnError('getDeviceState'),
    getDevicePing: answerOrReturnError('getDevicePing'),
    getDeviceInfo: answerOrReturnError('getDeviceInfo'),
    updateFW: answerOrReturnError('updateFW'),
  };
  const { callbacks, reports } = simulateApp();
  const { linkCallbacks, linkReports } = recordLinkReports();
  const client = new CloudClient({
    variant: ClientVariants.CLOUD,
    device: record,
    nativeClient: cloud,
    ...callbacks,
    ...linkCallbacks,
  });
  /** `requests` lists the operations that the client has called, in this order. */
  return { client, cloud, requests, linkReports, ...reports };
}

function createOperations<Operation extends string>(answers: { [name in Operation]?: unknown }) {
  const requests: Operation[] = [];
  async function answer(operation: Operation): Promise<unknown> {
    requests.push(operation);
    expect.soft(Object.keys(answers), `The test lists no answer to ${operation}`).toContain(operation);
    const given = await answers[operation];
    if (given instanceof Error) throw given;
    return given;
  }
  return {
    requests,
    answerOrReject: (operation: Operation) => vi.fn((..._request: unknown[]) => answer(operation)),
    answerOrReturnError: (operation: Operation) =>
      vi.fn((..._request: unknown[]) =>
        answer(operation).then(
          (data) => ({ data }),
          (error: unknown) => ({ error }),
        ),
      ),
  };
}

/** Records what a client reports about its link. As in the app, the client is released when the link ends. */
function recordLinkReports() {
  const linkReports: ('the device answers' | 'the link has ended')[] = [];
  const linkCallbacks: Pick<BaseClientOptions, 'onDisconnect' | 'onConnectionStatusResponse'> = {
    onDisconnect(_device, _options, client) {
      linkReports.push('the link has ended');
      client.release();
    },
    onConnectionStatusResponse(_client, isReachable) {
      if (isReachable) linkReports.push('the device answers');
    },
  };
  return { linkCallbacks, linkReports };
}
