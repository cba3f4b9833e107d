import { expect } from 'vitest';
import { cloud, type Phone } from './phonesOfOneCloud';

/** Makes the cloud return this body for a request, such as "GET /auth/profile". */
export function letCloudRespond(request: string, body: object): void {
  cloud.faults.add({ what: request, status: 200, body });
}

const tokenOf = ({ store }: Phone) => store.getState().account.accountToken;

export const readProfile = (phone: Phone) => phone.authService.profile(tokenOf(phone));

/** Registers a new filter of a purifier by its code, as the app does after a scan. Returns the cloud's response. */
export const registerFilter = (phone: Phone) =>
  phone.filterService.createRelationWithFilterCodeAndLocalDeviceId(tokenOf(phone), 'filter-code', 'purifier');

/*
 * The cloud returns a list of devices with their routines as its response to commands, in a field with a misleading name.
 */
export const letCloudListDevices = (devices: object[]): void =>
  letCloudRespond('POST /device/batch/command', { firstCommandResponse: devices });

/** Returns the list of `letCloudListDevices`, as the app accepts it. */
export async function readDeviceList(phone: Phone): Promise<unknown> {
  const response = await phone.cloudService.sendBatchCommand(tokenOf(phone), []);
  expect(response).toEqual({ firstCommandResponse: expect.anything() });
  return response?.firstCommandResponse;
}
