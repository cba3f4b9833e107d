import { randomUUID } from 'node:crypto';
import { HttpError } from '../../server/httpRouter.ts';
import type { Cloud } from '../cloud.ts';
import type { Account, RegisteredDevice } from '../cloudData.ts';
import type { LinkedDevice } from '../deviceLinks.ts';

type Facts = Pick<RegisteredDevice, 'deviceId' | 'name' | 'productId' | 'manufacturerId' | 'accessToken'>;

/** Registers a device. If the account has registered it before, the device keeps its id. */
export function registerDevice(
  { data }: Cloud,
  account: Account,
  { deviceId, name, productId, manufacturerId, accessToken }: Facts,
  newId: string = randomUUID(),
): RegisteredDevice {
  const known = data.value.devices.find(
    (device) => device.accountId === account.id && device.deviceId === deviceId,
  );
  const device = known ?? { id: newId, accountId: account.id, history: {} };
  const registered = Object.assign(device, { deviceId, name, productId, manufacturerId, accessToken });
  data.change(({ devices }) => {
    if (!known) devices.push(registered);
  });
  return registered;
}

/** Whether the device still has the access token of this registration. Each new owner gives the device a new token. */
export const isCurrentRegistration = ({ accessToken }: RegisteredDevice, { record }: LinkedDevice): boolean =>
  record.accessToken === accessToken;

/**
 * Returns the registration with this cloud id, and the simulated device if the home has one. Throws if the id is
 * unknown or belongs to another account.
 */
export function findDevice({ data, devices }: Cloud, account: Account, id: string) {
  const device = data.value.devices.find((candidate) => candidate.id === id);
  if (!device) throw new HttpError(404, 'Unknown device');
  const linkedDevice = devices.get(device.deviceId);
  if (device.accountId !== account.id || (linkedDevice && !isCurrentRegistration(device, linkedDevice))) {
    throw new HttpError(403, 'The device belongs to somebody else');
  }
  return { device, linkedDevice };
}

/** The answer for a device that can't be reached. Apps depend on this text. */
const offline = { msg: 'device is probably offline', connected: false };

/** Returns the device's answer, or `offline` if there is none. */
export async function sendToDevice(
  { log }: Cloud,
  linkedDevice: LinkedDevice | undefined,
  message: Record<string, unknown>,
): Promise<Record<string, unknown>> {
  if (!linkedDevice?.connected) return offline;
  try {
    return await linkedDevice.command(message);
  } catch (error) {
    log((error as Error).message);
    return offline;
  }
}
