import { ConnectionType } from '#/communication/connections/connection';
import { findLink } from '#/communication/connections/findLink';
import { pendingCommandsOf } from '#/communication/connections/pendingCommandsOf';
import type { DeviceMessage, SendOptions } from '#/communication/messages/deviceMessage';
import type { RequestConfig } from '#/communication/messages/requestConfig';
import { CommandQueue } from './CommandQueue';

/** This message bypasses the command queue, because nothing waits for its outcome. */
const FACTORY_RESET = 'factory_reset';

/**
 * Sends a value to a device, together with any additional fields. The app shows the new value at once. With the option
 * `httpRequestConfig`, the promise resolves to the device's answer.
 */
export async function setValue(
  localDeviceId: string,
  messageKey: string,
  value: unknown,
  options?: SendOptions,
  additional: DeviceMessage = {},
): Promise<unknown> {
  // An empty key means that the product doesn't have this property.
  if (!messageKey) return undefined;
  const link = findLink(localDeviceId);
  const fields = { ...additional, [messageKey]: value };
  if (!link) return pendingCommandsOf(localDeviceId).submit(fields, undefined);
  const message = link.type === ConnectionType.cloud ? fields : { type: 'request', ...fields };
  return link.client.send(message, options);
}

const queues = new Map<string, CommandQueue>();

/**
 * The promise resolves when the device has answered, and rejects with the device's error text or "TIMEOUT". Returns
 * undefined if the device is out of reach.
 */
export function sendCommand(
  localDeviceId: string,
  type: string,
  payload: DeviceMessage,
): Promise<true> | undefined {
  if (!findLink(localDeviceId)) return undefined;
  let queue = queues.get(localDeviceId);
  if (!queue) {
    queue = new CommandQueue(localDeviceId);
    queues.set(localDeviceId, queue);
  }
  return queue.send({ type, ...payload });
}

/** Resets a device at home. No reset is sent through the cloud, where the device may belong to somebody else by now. */
export function sendReset(localDeviceId: string): void {
  const link = findLink(localDeviceId);
  if (link?.type === ConnectionType.local) void link.client.send({ type: FACTORY_RESET });
}

/**
 * Requests a device's whole state. The cloud reports changes automatically, so nothing is requested from it unless
 * `includeCloud` is set.
 */
export function fetchState(localDeviceId: string, includeCloud = false): void {
  const link = findLink(localDeviceId);
  if (link && (includeCloud || link.type === ConnectionType.local)) void link.client.request();
}

export const getValueByEndpoint = async (localDeviceId: string, request: RequestConfig): Promise<unknown> =>
  findLink(localDeviceId)?.client.readDataFromSpecificEndpoint(request);

export const deviceOperations = { setValue, sendCommand, sendReset, fetchState, getValueByEndpoint };
export type DeviceOperations = typeof deviceOperations;
