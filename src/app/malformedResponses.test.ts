import { describe, expect, it } from 'vitest';
import { createAirPurifier } from '#/devices/testing/deviceRecords';
import { accountInCloud, cloud, startPhone } from './testing/phonesOfOneCloud';

describe('accepts numbers', () => {
  it('as the customer’s id, and sends it back unchanged', async () => {
    Object.assign(accountInCloud(), { smoId: 4711 });

    await startPhone(); // resolves once the cloud has registered the phone with that number
  });

  it('as the cloud id of a new device', async () => {
    const phone = await startPhone();
    const { registerDevice } = await import('#/communication/cloud/registerDevice');
    const purifier = createAirPurifier('new-purifier', { onboardingComplete: true });
    phone.store.dispatch(phone.deviceActions.addDevice(purifier));

    cloud.faults.add({ what: 'POST /device', status: 200, body: { id: 12 } });
    await registerDevice(purifier, 'test');

    expect(phone.store.getState().devices['new-purifier']).toMatchObject({ cloudDeviceId: '12' });
  });

  it('as the date until which a filter can be used', async () => {
    const phone = await startPhone();
    const token = phone.getAccountToken(phone.store.getState());
    const { AirPuvraFilterStatusService: filters } = await import(
      '#/communication/cloud/api/airPuvraFilterStatusService'
    );
    const validUntil = Date.UTC(2027, 5);

    cloud.faults.add({ what: 'POST /qr-code-devices', status: 200, body: { validUntil } });

    const relation = filters.createRelationWithFilterCodeAndLocalDeviceId(token, 'F1', 'purifier');
    expect(await relation).toEqual({ validUntil });
  });
});

describe('ignores only the malformed part', () => {
  it('of a profile', async () => {
    const phone = await startPhone();
    const token = phone.getAccountToken(phone.store.getState());
    const { authService } = await import('#/communication/cloud/api/authService');
    const { isConfirmedEmail: _, ...profile } = await authService.profile(token);

    cloud.faults.add({ what: 'GET /auth/profile', status: 200, body: { ...profile, locale: null } });

    expect(await authService.profile(token)).toEqual({ ...profile, locale: undefined });
  });

  it('of the devices’ answers to a command', async () => {
    const phone = await startPhone();
    const token = phone.getAccountToken(phone.store.getState());
    const invalidId = { toString: 1 };
    const validAnswer = { deviceId: 'lamp', routines: [{ id: 201 }] };

    const firstCommandResponse = [
      { deviceId: 'lamp', routines: [{ id: invalidId }, { id: 201 }] },
      { deviceId: { id: invalidId } },
    ];
    cloud.faults.add({ what: 'POST /device/batch/command', status: 200, body: { firstCommandResponse } });

    expect(await phone.cloudService.sendBatchCommand(token, [])).toEqual({
      firstCommandResponse: [validAnswer],
    });
  });

  it('of a product configuration', async () => {
    await startPhone();
    const { fetchDeviceConfig } = await import('#/devices/products/fetchDeviceConfig');
    const config = { productId: 'lamp', deviceTypeId: 'light' };
    const power = { trait: '@core/traits/power', msg_key: 'power_on' };
    const tile = { widget: '@pmr/widget/lamp', category: 'homescreen' };

    const deviceTraits = [{ trait: 'of a newer app' }, power];
    const widgets = [tile, { widget: 'of a newer app' }];
    const body = { ...config, deviceTraits, widgets };
    cloud.faults.add({ what: 'GET /config/product/lamp', status: 200, body });

    expect(await fetchDeviceConfig('lamp')).toEqual({ ...config, deviceTraits: [power], widgets: [tile] });
  });
});

it('sets up a device that does not report its firmware build (`fw_build`)', async () => {
  const { identAnswerSchema } = await import('#/onboarding/deviceAnswers');
  const ident = { unit_id: '1', product_id: 'lamp', fw_version: 'V1', hw_version: '3', manufacturer_id: '' };

  expect(identAnswerSchema.parse({ ident }).ident).toMatchObject(ident);
});
