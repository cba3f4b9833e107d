import { expect, it } from 'vitest';
import { createAirPurifier } from '#/devices/testing/deviceRecords';
import {
  accountInCloud,
  cloud,
  type Phone,
  startLoggedOutPhone,
  startPhone,
} from './testing/phonesOfOneCloud';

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
  await phone.untilRead();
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

  const { createRelationWithFilterCodeAndLocalDeviceId } = phone.filterService;
  expect(
    await createRelationWithFilterCodeAndLocalDeviceId(tokenOf(phone), 'filter-code', 'purifier'),
  ).toEqual({ validUntil });
});

it('a malformed language is left out of the user’s profile', async () => {
  const phone = await startPhone();
  const profile = await phone.authService.profile(tokenOf(phone));

  letCloudRespond('GET /auth/profile', { ...profile, locale: null });

  expect(await phone.authService.profile(tokenOf(phone))).toEqual({ ...profile, locale: undefined });
});

it('the user’s profile is accepted without `isConfirmedEmail`', async () => {
  const phone = await startPhone();
  const { isConfirmedEmail, ...otherFields } = await phone.authService.profile(tokenOf(phone));

  letCloudRespond('GET /auth/profile', otherFields);

  expect(await phone.authService.profile(tokenOf(phone))).toEqual(otherFields);
});

// The cloud responds to commands with a list of devices and their routines, in a field with a misleading name.
const malformedId = { toString: 1 }; // can't be converted to text
it.each([
  ['device', [{ deviceId: 'lamp', routines: [{ id: 201 }] }, { deviceId: malformedId }]],
  ['routine', [{ deviceId: 'lamp', routines: [{ id: malformedId }, { id: 201 }] }]],
])('a %s with a malformed id is left out of the cloud’s list', async (_, devices) => {
  const phone = await startPhone();

  letCloudRespond('POST /device/batch/command', { firstCommandResponse: devices });

  expect(await phone.cloudService.sendBatchCommand(tokenOf(phone), [])).toEqual({
    firstCommandResponse: [{ deviceId: 'lamp', routines: [{ id: 201 }] }],
  });
});

it('parts that only newer apps know are left out of a product’s configuration', async () => {
  const phone = await startPhone();
  const product = { productId: 'lamp', deviceTypeId: 'light' };
  const power = { trait: '@core/traits/power', msg_key: 'power_on' };
  const tile = { widget: '@pmr/widget/lamp', category: 'homescreen' };
  letCloudRespond('GET /config/product/lamp', {
    ...product,
    deviceTraits: [{ trait: 'of a newer app' }, power],
    widgets: [tile, { widget: 'of a newer app' }],
  });

  expect(await phone.fetchDeviceConfig('lamp')).toEqual({
    ...product,
    deviceTraits: [power],
    widgets: [tile],
  });
});

/** Makes the cloud return this body for a request, such as "GET /auth/profile". */
const letCloudRespond = (request: string, body: object) =>
  cloud.faults.add({ what: request, status: 200, body });

const tokenOf = ({ store }: Phone) => store.getState().account.accountToken;
