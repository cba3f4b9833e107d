import { randomUUID } from 'node:crypto';
import { HttpError } from '../../server/httpRouter.ts';
import type { Cloud } from '../cloud.ts';
import type { Account, RegisteredDevice } from '../cloudData.ts';
import type { LinkedDevice } from '../deviceLinks.ts';

type Facts = Pick<RegisteredDevice, 'deviceId' | 'name' | 'productId' | 'manufacturerId' | 'accessToken'>;

/** Registers a device; one that the account has registered before keeps its id. */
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

/** Whether the device still has the token that it was registered with: a new owner's set-up changes it. */
export const isOwnerOf = ({ accessToken }: RegisteredDevice, { record }: LinkedDevice): boolean =>
  record.accessToken === accessToken;

/** The account's device of this cloud id, and its line when it has one. */
export function findDevice({ data, devices }: Cloud, account: Account, id: string) {
  const device = data.value.devices.find((candidate) => candidate.id === id);
  if (!device) throw new HttpError(404, 'Unknown device');
  const line = devices.get(device.deviceId);
  if (device.accountId !== account.id || (line && !isOwnerOf(device, line))) {
    throw new HttpError(403, 'The device belongs to somebody else');
  }
  return { device, line };
}

/** The answer for a device that cannot be reached; apps know the text. */
const offline = { msg: 'device is probably offline', connected: false };

/** Passes a message to the device and answers as it does. */
export async function askDevice(
  { log }: Cloud,
  line: LinkedDevice | undefined,
  message: Record<string, unknown>,
): Promise<Record<string, unknown>> {
  if (!line?.connected) return offline;
  try {
    return await line.command(message);
  } catch (error) {
    log((error as Error).message);
    return offline;
  }
}
