/*
 * Offers the requests to devices in the home network and settles for each one its headers,
 * timestamp, timeout and way of reporting errors. Commands go through `sendDeviceCommand`, the
 * system information has its own request config, and the two functions for dedicated endpoints
 * leave path and format to the product's strategy. Nothing is kept between calls, so the token and
 * the address come with each one. `localRestApi` offers a narrower selection of the same functions
 * to the app's components.
 */
import type { Outcome } from '../clients/deviceClient';
import type { DedicatedRead, DedicatedWrite, LocalRestApi } from '../clients/localRestApi';
import { connectionTimeouts } from '../connectionTimeouts';
import type { DeviceMessage } from '../messages/deviceMessage';
import { systemInfoRequest } from '../messages/requestConfig';
import { dedicatedRequestsOf } from './dedicatedRequests';
import {
  createBasicHeaders,
  createLocalAPIHeaders,
  requestDevice,
  sendDeviceCommand,
  stamped,
} from './deviceRequest';

/** Never rejects, but returns errors as a part of the outcome. */
async function outcomeOf(answer: Promise<unknown>): Promise<Outcome> {
  try {
    // The `await` must stay inside the `try`, or a rejection would escape the `catch`. Invalid
    // addresses end up there too, because `requestDevice` is async and its check therefore
    // rejects.
    return { data: await answer };
  } catch (error) {
    return { error };
  }
}

/**
 * Sends the command as it is, without adding a timestamp, and rejects on failure.
 */
const getDeviceStateLocal = (
  accessToken: string,
  ipAddress: string,
  command: DeviceMessage = { type: 'request' },
) => sendDeviceCommand({ ipAddress, headers: createBasicHeaders(accessToken), command });

const getDeviceSystemInfoLegacy = (accessToken: string, ipAddress: string, timeout?: number) =>
  outcomeOf(
    sendDeviceCommand({
      ipAddress,
      headers: createBasicHeaders(accessToken),
      command: { type: 'info' },
      timeout,
    }),
  );

const getDeviceSystemInfo = (accessToken: string, ipAddress: string, timeout?: number) =>
  outcomeOf(
    requestDevice({ ...systemInfoRequest, ipAddress, headers: createBasicHeaders(accessToken), timeout }),
  );

const getDevicePingLocal = (accessToken: string, ipAddress: string, timeout?: number) =>
  sendDeviceCommand({
    ipAddress,
    headers: createLocalAPIHeaders(accessToken),
    command: { type: 'ping' },
    timeout,
  });

/**
 * `stamped` sets `ts` last and so overwrites the caller's: a command with `ts: 999`, sent at 1000,
 * carries 1000.
 */
const sendCommandLocal = (accessToken: string, ipAddress: string, command: DeviceMessage) =>
  sendDeviceCommand({ ipAddress, headers: createLocalAPIHeaders(accessToken), command: stamped(command) });

/**
 * Failures, including a timeout, are returned as `error` instead of rejecting, so callers must
 * look at the outcome.
 */
const updateFW = (accessToken: string, ipAddress: string, url: string) =>
  outcomeOf(
    sendDeviceCommand({
      ipAddress,
      headers: createLocalAPIHeaders(accessToken),
      command: stamped({ type: 'fw_update', url }),
      timeout: connectionTimeouts.localUpdate,
    }),
  );

/**
 * Refuses an empty token as well. Both callers run it first, so no headers are built without a
 * token.
 */
function tokenOf({ device }: DedicatedRead): string {
  if (!device.accessToken) throw new Error('Access token missing');
  return device.accessToken;
}

async function sendCommandToDedicatedEndpoint(request: DedicatedWrite): Promise<unknown> {
  const { device, ipAddress, message, options } = request;
  const accessToken = tokenOf(request);
  return dedicatedRequestsOf(device).write({ accessToken, ipAddress, path: options.path, message });
}

async function readDataFromDedicatedEndpoint(request: DedicatedRead): Promise<unknown> {
  const { device, ipAddress, options } = request;
  const accessToken = tokenOf(request);
  return dedicatedRequestsOf(device).read({ accessToken, ipAddress, path: options.path });
}

/** Requests to devices at home. Each function sends a single request. */
export const localRestServices = {
  getDeviceStateLocal,
  getDeviceSystemInfoLegacy,
  getDeviceSystemInfo,
  getDevicePingLocal,
  sendCommandLocal,
  updateFW,
  sendCommandToDedicatedEndpoint,
  readDataFromDedicatedEndpoint,
};

export const localRestApi: LocalRestApi = {
  getDeviceStateLocal,
  // The wrappers here and below accept no timeout, so calls through this object get the default
  // one.
  getDeviceSystemInfoLegacy: (accessToken, ipAddress) => getDeviceSystemInfoLegacy(accessToken, ipAddress),
  getDevicePingLocal: (accessToken, ipAddress) => getDevicePingLocal(accessToken, ipAddress),
  updateFirmwareViaREST: updateFW,
  sendCommandLocal,
  sendCommandToDedicatedEndpoint,
  readDataFromDedicatedEndpoint,
};
