import { expect, it } from 'vitest';
import { createAirPurifier } from '#/devices/testing/deviceRecords';
import { accountInCloud, cloud, type Phone, startPhone } from './testing/phonesOfOneCloud';

/* The cloud, and a device in the last test, respond in a form that differs from the usual one. */

const tokenOf = ({ store }: Phone) => store.getState().account.accountToken;

it('a customer id that is a number is sent back unchanged', async () => {
  Object.assign(accountInCloud(), { smoId: 4711 }); // the cloud's name for the customer id

  await startPhone();

  // To be notified of changes, a phone sends only the customer id. The cloud wouldn't recognise the text "4711".
  expect(cloud.journal.list('register')).toMatchObject([{ body: 4711 }]);
});

it('a new device can get a number as its cloud id', async () => {
  const phone = await startPhone();
  const purifier = createAirPurifier('new-purifier', { onboardingComplete: true });
  phone.store.dispatch(phone.deviceActions.addDevice(purifier));

  cloud.faults.add({ what: 'POST /device', status: 200, body: { id: 12 } });
  await phone.registerDevice(purifier, 'test');

  expect(phone.store.getState().devices['new-purifier']).toMatchObject({ cloudDeviceId: '12' });
});

it('the date until which a filter can be used may be a number', async () => {
  const phone = await startPhone();
  const validUntil = Date.UTC(2027, 5);

  cloud.faults.add({ what: 'POST /qr-code-devices', status: 200, body: { validUntil } });

  expect(await registerFilter(phone)).toEqual({ validUntil });
});

it('a profile is read without a malformed language', async () => {
  const phone = await startPhone();
  const { authService } = await import('#/communication/cloud/api/authService');
  const { isConfirmedEmail: _, ...profile } = await authService.profile(tokenOf(phone));

  cloud.faults.add({ what: 'GET /auth/profile', status: 200, body: { ...profile, locale: null } });

  expect(await authService.profile(tokenOf(phone))).toEqual({ ...profile, locale: undefined });
});

it('the lists of routines on devices are read without malformed entries', async () => {
  const phone = await startPhone();
  const malformedId = { toString: 1 }; // String(malformedId) throws, because toString isn't a function

  const firstCommandResponse = [
    { deviceId: 'lamp', routines: [{ id: malformedId }, { id: 201 }] },
    { deviceId: malformedId },
  ];
  cloud.faults.add({ what: 'POST /device/batch/command', status: 200, body: { firstCommandResponse } });

  expect(await phone.cloudService.sendBatchCommand(tokenOf(phone), [])).toEqual({
    firstCommandResponse: [{ deviceId: 'lamp', routines: [{ id: 201 }] }],
  });
});

it('the configuration of a product is read without parts that only newer apps know', async () => {
  await startPhone();
  const { fetchDeviceConfig } = await import('#/devices/products/fetchDeviceConfig');
  const product = { productId: 'lamp', deviceTypeId: 'light' };
  const power = { trait: '@core/traits/power', msg_key: 'power_on' };
  const tile = { widget: '@pmr/widget/lamp', category: 'homescreen' };

  const deviceTraits = [{ trait: 'of a newer app' }, power];
  const widgets = [tile, { widget: 'of a newer app' }];
  const body = { ...product, deviceTraits, widgets };
  cloud.faults.add({ what: 'GET /config/product/lamp', status: 200, body });

  expect(await fetchDeviceConfig('lamp')).toEqual({ ...product, deviceTraits: [power], widgets: [tile] });
});

it('a device can be set up, although it does not report its firmware build (`fw_build`)', async () => {
  const { identAnswerSchema } = await import('#/onboarding/deviceAnswers');
  const ident = { unit_id: '1', product_id: 'lamp', fw_version: 'V1', hw_version: '3', manufacturer_id: '' };

  expect(identAnswerSchema.parse({ ident }).ident).toMatchObject(ident);
});

/** Registers a new filter of a purifier by its code, as the app does after a scan. Returns the cloud's response. */
async function registerFilter(phone: Phone) {
  const { AirPuvraFilterStatusService: filters } = await import(
    '#/communication/cloud/api/airPuvraFilterStatusService'
  );
  return filters.createRelationWithFilterCodeAndLocalDeviceId(tokenOf(phone), 'filter-code', 'purifier');
}
