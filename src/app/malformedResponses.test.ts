import { beforeAll, beforeEach, expect, it } from 'vitest';
import { cloud, type Phone, startHome, startPhone } from './testing/phonesAtHome';

// Some fields of the cloud's responses have another type than usual, or are missing. The app must accept the responses.

let app: Phone;
let token: string;
beforeAll(startHome);
beforeAll(async () => {
  app = await startPhone();
});
beforeEach(() => {
  cloud.faults.clear();
  token = app.getState().account.accountToken;
});

/** Makes the cloud return this body for a request, such as "GET /auth/profile". */
const letCloudRespond = (request: string, body: object) =>
  cloud.faults.add({ what: request, status: 200, body });

it('the cloud’s id for a device is stored as text, even if it is a number', async () => {
  letCloudRespond('POST /device', { id: 12 });

  await app.registerDevice(app.device('Sofa lamp'), 'text for the log');

  expect(app.device('Sofa lamp')).toMatchObject({ cloudDeviceId: '12' });
});

it('the expiry date of a filter may be a number instead of a text', async () => {
  const { AirPuvraFilterStatusService } = await app.load(
    () => import('#/communication/cloud/api/airPuvraFilterStatusService'),
  );
  const { createRelationWithFilterCodeAndLocalDeviceId } = AirPuvraFilterStatusService;
  const validUntil = Date.UTC(2027, 5);

  letCloudRespond('POST /qr-code-devices', { validUntil });

  const answer = await createRelationWithFilterCodeAndLocalDeviceId(token, 'filter-code', 'purifier');
  expect(answer).toEqual({ validUntil });
});

it('a malformed language is left out of the user’s profile', async () => {
  const profile = await app.authService.profile(token);

  letCloudRespond('GET /auth/profile', { ...profile, locale: null });

  expect(await app.authService.profile(token)).toEqual({ ...profile, locale: undefined });
});

it('the user’s profile is accepted without `isConfirmedEmail`', async () => {
  const { isConfirmedEmail, ...otherFields } = await app.authService.profile(token);

  letCloudRespond('GET /auth/profile', otherFields);

  expect(await app.authService.profile(token)).toEqual(otherFields);
});

// The cloud responds to commands with a list of devices and their routines, in a field with a misleading name.
const malformedId = { toString: 1 }; // can't be converted to text
it.each([
  ['device', [{ deviceId: 'lamp', routines: [{ id: 201 }] }, { deviceId: malformedId }]],
  ['routine', [{ deviceId: 'lamp', routines: [{ id: malformedId }, { id: 201 }] }]],
])('a %s with a malformed id is left out of the cloud’s list', async (_, devices) => {
  letCloudRespond('POST /device/batch/command', { firstCommandResponse: devices });

  expect(await app.cloudService.sendBatchCommand(token, [])).toEqual({
    firstCommandResponse: [{ deviceId: 'lamp', routines: [{ id: 201 }] }],
  });
});

it('parts that only newer apps know are left out of a product’s configuration', async () => {
  const { fetchDeviceConfig } = await app.load(() => import('#/devices/products/fetchDeviceConfig'));
  const product = { productId: 'lamp', deviceTypeId: 'light' };
  const power = { trait: '@core/traits/power', msg_key: 'power_on' };
  const tile = { widget: '@pmr/widget/lamp', category: 'homescreen' };
  letCloudRespond('GET /config/product/lamp', {
    ...product,
    deviceTraits: [{ trait: 'of a newer app' }, power],
    widgets: [tile, { widget: 'of a newer app' }],
  });

  expect(await fetchDeviceConfig('lamp')).toEqual({ ...product, deviceTraits: [power], widgets: [tile] });
});
