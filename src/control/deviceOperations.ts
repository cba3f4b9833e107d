import { ConnectionType } from '#/communication/connections/connection';
import { findLink } from '#/communication/connections/findLink';
import { ordersOf } from '#/communication/connections/ordersOf';
import type { DeviceMessage, SendOptions } from '#/communication/messages/deviceMessage';
import type { RequestConfig } from '#/communication/messages/requestConfig';
import { CommandQueue } from './CommandQueue';

/** Nothing waits for its end, so it is no typed command. */
const FACTORY_RESET = 'factory_reset';

/**
 * Writes one value and whatever goes with it. The app shows it at once and the device's next report
 * overwrites it; completes with the answer of a dedicated path, else with nothing.
 */
export async function setValue(
  localDeviceId: string,
  messageKey: string,
  value: unknown,
  options?: SendOptions,
  additional: DeviceMessage = {},
): Promise<unknown> {
  // Without a key the product has no such value.
  if (!messageKey) return undefined;
  const link = findLink(localDeviceId);
  const fields = { ...additional, [messageKey]: value };
  if (!link) return ordersOf(localDeviceId).give(fields, undefined);
  const message = link.type === ConnectionType.cloud ? fields : { type: 'request', ...fields };
  return link.client.send(message, options);
}

const queues = new Map<string, CommandQueue>();

/**
 * Sends a typed command: nothing at all for a device that cannot be reached, else what completes with
 * the device's answer and fails with its error text or "TIMEOUT".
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

/** Only a device at home is reset; one that the cloud reaches may be somebody else's by now. */
export function sendReset(localDeviceId: string): void {
  const link = findLink(localDeviceId);
  if (link?.type === ConnectionType.local) void link.client.send({ type: FACTORY_RESET });
}

/** Asks for the whole state. The cloud tells changes by itself and is asked only on demand. */
export function fetchState(localDeviceId: string, includeCloud = false): void {
  const link = findLink(localDeviceId);
  if (link && (includeCloud || link.type === ConnectionType.local)) void link.client.request();
}

/** Reads from one of the device's own paths. */
export const getValueByEndpoint = async (localDeviceId: string, request: RequestConfig): Promise<unknown> =>
  findLink(localDeviceId)?.client.readDataFromSpecificEndpoint(request);

export const deviceOperations = { setValue, sendCommand, sendReset, fetchState, getValueByEndpoint };
export type DeviceOperations = typeof deviceOperations;
