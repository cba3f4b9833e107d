import { expect, it } from 'vitest';
import { createAirPurifier } from '#/devices/testing/deviceRecords';
import { letCloudRespond, readProfile, registerFilter } from './testing/cloudResponses';
import { accountInCloud, cloud, startLoggedOutPhone, startPhone } from './testing/phonesOfOneCloud';

// Some fields of the cloud's responses have another type than usual, or are missing. The app must accept the responses.

it('a customer id that is a number is sent back unchanged', async () => {
  Object.assign(accountInCloud(), { smoId: 4711 });
  const phone = await startLoggedOutPhone();

  await phone.logIn(cloud.demoAccount); // The phone then registers for notifications with the customer id.

  const registeredIds = () => cloud.journal.list('register').map(({ body }) => body);
  await expect.poll(registeredIds).toEqual([4711]);
});

it('the cloud’s id for a new device is stored as text, even if it is a number', async () => {
  const phone = await startPhone();
  const purifier = createAirPurifier('new-purifier', { onboardingComplete: true });
  phone.store.dispatch(phone.deviceActions.addDevice(purifier));

  letCloudRespond('POST /device', { id: 12 });
  await phone.registerDevice(purifier, 'text for the log');

  expect(phone.store.getState().devices['new-purifier']).toMatchObject({ cloudDeviceId: '12' });
});

it('the expiry date of a filter may be a number instead of a text', async () => {
  const phone = await startPhone();
  const validUntil = Date.UTC(2027, 5);

  letCloudRespond('POST /qr-code-devices', { validUntil });

  expect(await registerFilter(phone)).toEqual({ validUntil });
});

it('a malformed language is left out of the user’s profile', async () => {
  const phone = await startPhone();
  const profile = await readProfile(phone);

  letCloudRespond('GET /auth/profile', { ...profile, locale: null });

  expect(await readProfile(phone)).toEqual({ ...profile, locale: undefined });
});

it('the user’s profile is accepted without `isConfirmedEmail`', async () => {
  const phone = await startPhone();
  const { isConfirmedEmail, ...otherFields } = await readProfile(phone);

  letCloudRespond('GET /auth/profile', otherFields);

  expect(await readProfile(phone)).toEqual(otherFields);
});
