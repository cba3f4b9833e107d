import { expect, it } from 'vitest';
import type { DeviceRecord } from '#/devices/devicesSlice';
import { createAirPurifier } from '#/devices/testing/deviceRecords';
import { accountInCloud, cloud, type Phone, startPhone } from './testing/phonesOfOneCloud';

// Some responses have fields of another type than usual, or lack fields. The app must accept these responses.

it('a customer id that is a number is sent back unchanged', async () => {
  Object.assign(accountInCloud(), { smoId: 4711 }); // the cloud's name for the customer id, which is usually a text

  await startPhone();

  // A phone registers for notifications with this id. The cloud wouldn't recognise the text "4711".
  expect(cloud.journal.list('register')).toMatchObject([{ body: 4711 }]);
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

it('malformed entries are left out of the lists of routines on devices', async () => {
  const phone = await startPhone();
  const malformedId = { toString: 1 }; // String(malformedId) throws, because toString isn't a function

  // Despite its name, this field of the response lists devices with their routines.
  const firstCommandResponse = [
    { deviceId: 'lamp', routines: [{ id: malformedId }, { id: 201 }] },
    { deviceId: malformedId },
  ];
  letCloudRespond('POST /device/batch/command', { firstCommandResponse });

  const noCommands: [] = []; // only the response matters here
  expect(await phone.cloudService.sendBatchCommand(tokenOf(phone), noCommands)).toEqual({
    firstCommandResponse: [{ deviceId: 'lamp', routines: [{ id: 201 }] }],
  });
});

it('parts that only newer apps know are left out of a product’s configuration', async () => {
  await startPhone();
  // Each phone has its own modules of the app, so they are imported after its start.
  const { fetchDeviceConfig } = await import('#/devices/products/fetchDeviceConfig');
  const product = { productId: 'lamp', deviceTypeId: 'light' };
  const power = { trait: '@core/traits/power', msg_key: 'power_on' };
  const tile = { widget: '@pmr/widget/lamp', category: 'homescreen' };

  const deviceTraits = [{ trait: 'of a newer app' }, power];
  const widgets = [tile, { widget: 'of a newer app' }];
  letCloudRespond('GET /config/product/lamp', { ...product, deviceTraits, widgets });

  expect(await fetchDeviceConfig('lamp')).toEqual({ ...product, deviceTraits: [power], widgets: [tile] });
});

it('a device’s description is accepted without its firmware build (`fw_build`)', async () => {
  const { identAnswerSchema } = await import('#/onboarding/deviceAnswers');
  const ident = { unit_id: '1', product_id: 'lamp', fw_version: 'V1', hw_version: '3', manufacturer_id: '' };

  expect(identAnswerSchema.parse({ ident }).ident).toMatchObject(ident);
});

function letCloudRespond(request: string, body: object): void {
  cloud.faults.add({ what: request, status: 200, body });
}

const tokenOf = ({ store }: Phone) => store.getState().account.accountToken;

const registerInCloud = (phone: Phone, device: DeviceRecord) => phone.registerDevice(device, 'test'); // the text appears only in the log

async function readProfile(phone: Phone) {
  const { authService } = await import('#/communication/cloud/api/authService');
  return authService.profile(tokenOf(phone));
}

/** Registers a new filter of a purifier by its code, as the app does after a scan. Returns the cloud's response. */
async function registerFilter(phone: Phone) {
  const { AirPuvraFilterStatusService: filters } = await import(
    '#/communication/cloud/api/airPuvraFilterStatusService'
  );
  return filters.createRelationWithFilterCodeAndLocalDeviceId(tokenOf(phone), 'filter-code', 'purifier');
}
