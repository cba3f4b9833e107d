import { expect, it } from 'vitest';
import { ProductIds } from '#/core/productIds';
import { createTestStore } from '#/core/store/testing/createTestStore';
import { deviceActions, devicesSlice } from '#/devices/devicesSlice';
import { createDevicePayload } from './createDevicePayload';

const create = (product_id: string, more: object = {}) =>
  createDevicePayload({
    device: {
      unit_id: 'new',
      product_id,
      fw_version: 'V1.1.1.103',
      fw_build: '1',
      hw_version: '1',
      manufacturer_id: 'told',
      ...more,
    },
    ssid: 'Home',
    aesKey: 'key',
    accessToken: 'token',
  });

it('names a device after its type, with a number if there are others', () => {
  const { dispatch } = createTestStore([devicesSlice]);
  const home = { lamp: ProductIds.E27, strip: ProductIds.LED_STRIP_RGBCW, unfinished: ProductIds.E27 };
  for (const [localDeviceId, productId] of Object.entries(home)) {
    dispatch(
      deviceActions.addDevice({
        localDeviceId,
        productId,
        onboardingComplete: localDeviceId !== 'unfinished',
      }),
    );
  }
  const products = [ProductIds.G95, ProductIds.LED_STRIP_RGBCW, ProductIds.ZR2, 'unheard-of'];
  expect(products.map((productId) => create(productId).name)).toEqual([
    'Lamp 3', // the strip counts as well
    'Bandix Basic 2',
    'Puvra',
    'Lamp',
  ]);
});

it('stores what a device supports, by its revision, firmware and type', () => {
  createTestStore([devicesSlice]);
  expect(create(ProductIds.E27, { hw_version: '3' })).toMatchObject({
    localDeviceId: 'new',
    openSlotCount: 12,
    slotTrackStatus: 'device',
    manufacturerId: 'told',
    onboardingComplete: false,
  });
  const old = { fw_version: 'V1.1.1.102' };
  expect(create(ProductIds.E27, old)).toMatchObject({ openSlotCount: 16, slotTrackStatus: 'local' });
  expect(create(ProductIds.AIR_PUVRA, old).slotTrackStatus).toBe('device');
  const vacuum = create(ProductIds.ZR2);
  expect(vacuum.notificationPermissions).toEqual({ errors: true });
  expect(vacuum.manufacturerId).not.toBe('told');
});
