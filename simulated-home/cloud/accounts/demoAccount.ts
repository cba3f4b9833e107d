import { HOME_WIFI } from '../../household.ts';
import type { Cloud } from '../startCloud.ts';
import { createAccount, findByEmail } from './accounts.ts';
import { hashPassword } from './passwords.ts';

/** The account that owns the demo household; everybody may know its password. */
export const demoAccount = { email: 'demo@tovra.example', password: 'welcome-home' };

/** The demo account is there after every start, with its known password, whatever was done to it. */
export async function prepareDemoAccount({ data, household, url }: Cloud): Promise<void> {
  const existing = findByEmail(data.value, demoAccount.email);
  if (existing) {
    const password = await hashPassword(demoAccount.password);
    data.change(() => {
      existing.password = password;
    });
    return;
  }
  const account = await createAccount(url, {
    ...demoAccount,
    firstName: 'Robin',
    lastName: 'Demo',
    locale: 'en',
  });
  account.isConfirmedEmail = true;
  Object.assign(account.settings, structuredClone(household));
  account.settings.configuration.ssid = HOME_WIFI;
  data.change(({ accounts, devices }) => {
    accounts.push(account);
    for (const {
      cloudDeviceId,
      localDeviceId,
      name,
      productId,
      manufacturerId,
      accessToken,
    } of household.devices) {
      devices.push({
        id: cloudDeviceId,
        accountId: account.id,
        deviceId: localDeviceId,
        name,
        productId,
        manufacturerId,
        accessToken,
        history: {},
      });
    }
  });
}
