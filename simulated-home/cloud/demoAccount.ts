/*
 * Sets up the account that owns the demo household and puts devices into it. Preparation either
 * resets the password of an existing account or creates one with copies of the household's rooms
 * and groups, then adopts the devices. A device that joins later takes the same path through
 * adopt, followed by a message to the apps.
 */
import { type DeviceRecord, HOME_WIFI } from '../householdRecords.ts';
import { createAccount, findByEmail } from './accounts/accounts.ts';
import { hashPassword } from './accounts/passwords.ts';
import type { Cloud } from './cloud.ts';
import type { Account } from './cloudData.ts';
import { bindFilter } from './devices/filters.ts';
import { registerDevice } from './devices/registeredDevices.ts';

/** The account that owns the demo household. Its password is no secret. */
export const demoAccount = { email: 'demo@tovra.example', password: 'welcome-home' };

/** Creates the demo account, or resets its password if the account exists. */
export async function prepareDemoAccount(cloud: Cloud): Promise<void> {
  const { data, household, url } = cloud;
  const existing = findByEmail(data.value, demoAccount.email);
  if (existing) {
    // Hashing is asynchronous, so it is finished before the change, whose callback runs
    // synchronously.
    const password = await hashPassword(demoAccount.password);
    data.change(() => {
      existing.password = password;
    });
    // Rooms, devices and other settings of an existing account stay as they are.
    return;
  }
  const person = { firstName: 'Robin', lastName: 'Demo', locale: 'en' };
  const account = await createAccount(url, { ...demoAccount, ...person });
  data.change(({ accounts }) => {
    // The clone keeps later edits of the account's rooms from altering the household itself.
    const { rooms, deviceGroups } = structuredClone(household);
    account.isConfirmedEmail = true;
    Object.assign(account.settings, { rooms, deviceGroups });
    account.settings.configuration.ssid = HOME_WIFI;
    accounts.push(account);
  });
  for (const record of household.devices) if (record.onboardingComplete) adopt(cloud, account, record);
}

/** Adds a device to the demo account, and notifies the account's apps. */
export function adoptDevice(cloud: Cloud, record: DeviceRecord): void {
  const account = findByEmail(cloud.data.value, demoAccount.email);
  if (!account) return;
  adopt(cloud, account, record);
  cloud.io.to(account.smoId).emit('syncSettings', { devices: account.settings.devices });
}

function adopt(cloud: Cloud, account: Account, record: DeviceRecord): void {
  const { localDeviceId, cloudDeviceId, productId } = record;
  registerDevice(cloud, account, { ...record, deviceId: localDeviceId }, cloudDeviceId);
  const isPurifier = productId === '@tovra.cleaning.airpurifier1';
  const filterCode = `F10001-${localDeviceId.toUpperCase()}`;
  // The filter is bound first, so that its details can be stored with the device. For the local id
  // ab12 the code is F10001-AB12. For other products filterInfo is false, and spreading false adds
  // no property.
  const filterInfo = isPurifier && bindFilter(cloud, account, filterCode, localDeviceId);
  cloud.data.change(() => {
    account.settings.devices.push({ ...record, ...(filterInfo && { filterInfo }) });
  });
}
