import { expect, it } from 'vitest';
import type { DeviceRecord } from '#/devices/devicesSlice';
import { createAirPurifier } from '#/devices/testing/deviceRecords';
import {
  accountInCloud,
  cloud,
  type Phone,
  startLoggedOutPhone,
  startPhone,
} from './testing/phonesOfOneCloud';

// Some responses have fields of another type than usual, or lack fields. The app must accept these responses.

it('a customer id that is a number is sent back unchanged', async () => {
  setCustomerIdInCloud(4711);
  const phone = await startLoggedOutPhone();

  await phone.logIn(cloud.demoAccount); // The phone then registers for notifications with the customer id.

  await expect.poll(getRegisteredCustomerIds).toEqual([4711]);
});

it('the cloud’s id for a new device is stored as text, even if it is a number', async () => {
  const phone = await startPhone();
  const purifier = createAirPurifier('new-purifier', { onboardingComplete: true });
  phone.store.dispatch(phone.deviceActions.addDevice(purifier));

  letCloudRespond('POST /device', { id: 12 });
  await registerInCloud(phone, purifier);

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

it('devices and routines with malformed ids are left out of the routines on devices', async () => {
  const phone = await startPhone();
  const malformedId = { toString: 1 }; // `String(malformedId)` would throw.

  // Despite its name, `firstCommandResponse` lists devices with their routines.
  letCloudRespond('POST /device/batch/command', {
    firstCommandResponse: [
      { deviceId: 'lamp', routines: [{ id: malformedId }, { id: 201 }] },
      { deviceId: malformedId },
    ],
  });

  expect(await phone.cloudService.sendBatchCommand(tokenOf(phone), [])).toEqual({
    firstCommandResponse: [{ deviceId: 'lamp', routines: [{ id: 201 }] }],
  });
});

it('parts that only newer apps know are left out of a product’s configuration', async () => {
  const phone = await startPhone();
  const product = { productId: 'lamp', deviceTypeId: 'light' };
  const power = { trait: '@core/traits/power', msg_key: 'power_on' };
  const tile = { widget: '@pmr/widget/lamp', category: 'homescreen' };

  const deviceTraits = [{ trait: 'of a newer app' }, power];
  const widgets = [tile, { widget: 'of a newer app' }];
  letCloudRespond('GET /config/product/lamp', { ...product, deviceTraits, widgets });

  expect(await phone.fetchDeviceConfig('lamp')).toEqual({
    ...product,
    deviceTraits: [power],
    widgets: [tile],
  });
});

function setCustomerIdInCloud(id: unknown): void {
  Object.assign(accountInCloud(), { smoId: id });
}

/** Returns the ids with which phones have registered for notifications. */
const getRegisteredCustomerIds = () => cloud.journal.list('register').map(({ body }) => body);

function letCloudRespond(request: string, body: object): void {
  cloud.faults.add({ what: request, status: 200, body });
}

const tokenOf = ({ store }: Phone) => store.getState().account.accountToken;

const registerInCloud = (phone: Phone, device: DeviceRecord) =>
  phone.registerDevice(device, 'text for the log');

const readProfile = (phone: Phone) => phone.authService.profile(tokenOf(phone));

/** Registers a new filter of a purifier by its code, as the app does after a scan. Returns the cloud's response. */
const registerFilter = (phone: Phone) =>
  phone.filterService.createRelationWithFilterCodeAndLocalDeviceId(tokenOf(phone), 'filter-code', 'purifier');
