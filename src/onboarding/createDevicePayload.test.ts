import { beforeEach, describe, expect, it } from 'vitest';
import { ProductIds } from '#/core/productIds';
import { createTestStore } from '#/core/store/testing/createTestStore';
import { deviceActions, devicesSlice } from '#/devices/devicesSlice';
import { createWhiteLamp } from '#/devices/testing/deviceRecords';
import { createDevicePayload } from './createDevicePayload';
import { NEW_LAMP } from './testing/newLamp';

let store: ReturnType<typeof createTestStore<[typeof devicesSlice]>>;
beforeEach(() => {
  store = createTestStore([devicesSlice]);
});

/** Creates the record of a new device, by default of a lamp. */
const createRecord = (reported: Partial<typeof NEW_LAMP>) =>
  createDevicePayload({
    device: { ...NEW_LAMP, fw_version: 'V1.1.1.103', ...reported },
    ssid: 'Home',
    aesKey: 'key',
    accessToken: 'token',
  });

describe('the name of a new device', () => {
  beforeEach(() => {
    const strip = { localDeviceId: 'strip', productId: ProductIds.LED_STRIP_RGBCW };
    store.dispatch(deviceActions.addDevice(createWhiteLamp('lamp', { onboardingComplete: true })));
    store.dispatch(deviceActions.addDevice({ ...strip, onboardingComplete: true }));
    store.dispatch(deviceActions.addDevice(createWhiteLamp('unfinished', { onboardingComplete: false })));
  });

  it.each([
    ['its type and a number, with LED strips among the lamps', { productId: ProductIds.G95, name: 'Lamp 3' }],
    [
      'its own number if it is an LED strip',
      { productId: ProductIds.LED_STRIP_RGBCW, name: 'Bandix Basic 2' },
    ],
    ['its type alone if it is the first one', { productId: ProductIds.ZR2, name: 'Puvra' }],
    ['"Lamp" if its type is unknown', { productId: 'unheard-of', name: 'Lamp' }],
  ])('is %s', (_, { productId, name }) => {
    expect(createRecord({ product_id: productId }).name).toBe(name);
  });
});

it('the setup of a new device isn’t complete yet', () => {
  expect(createRecord({})).toMatchObject({
    localDeviceId: NEW_LAMP.unit_id,
    manufacturerId: NEW_LAMP.manufacturer_id,
    onboardingComplete: false,
  });
});

describe('the slots for routines', () => {
  it('are counted by lamps with newer firmware', () => {
    expect(createRecord({ hw_version: '3' })).toMatchObject({ openSlotCount: 12, slotTrackStatus: 'device' });
  });

  it('are counted by the app for older lamps, but not for air purifiers', () => {
    const fw_version = 'V1.1.1.102';
    expect(createRecord({ fw_version })).toMatchObject({ openSlotCount: 16, slotTrackStatus: 'local' });
    const purifier = createRecord({ fw_version, product_id: ProductIds.AIR_PUVRA });
    expect(purifier.slotTrackStatus).toBe('device');
  });
});

it('a new vacuum reports its errors to the user, and has a fixed manufacturer', () => {
  const vacuum = createRecord({ product_id: ProductIds.ZR2 });
  expect(vacuum.notificationPermissions).toEqual({ errors: true });
  expect(vacuum.manufacturerId).not.toBe(NEW_LAMP.manufacturer_id);
});
