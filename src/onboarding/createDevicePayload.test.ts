import { beforeEach, describe, expect, it } from 'vitest';
import { ProductIds } from '#/core/productIds';
import { createTestStore } from '#/core/store/testing/createTestStore';
import { deviceActions, devicesSlice } from '#/devices/devicesSlice';
import { createWhiteLamp } from '#/devices/testing/deviceRecords';
import { createDevicePayload } from './createDevicePayload';
import { NEW_LAMP } from './testing/newLamp';

/*
 * What the app stores about a new device when its setup starts. The fields that the device has reported about itself
 * decide most of it.
 */

let store: ReturnType<typeof createTestStore<[typeof devicesSlice]>>;
beforeEach(() => {
  store = createTestStore([devicesSlice]); // where `createDevicePayload` finds the home's other devices
});

const createRecord = (reported: typeof NEW_LAMP) =>
  createDevicePayload({ device: reported, ssid: 'Home', aesKey: 'key', accessToken: 'token' });

describe('in a home with a lamp and an LED strip,', () => {
  beforeEach(() => {
    const strip = { localDeviceId: 'strip', productId: ProductIds.LED_STRIP_RGBCW, onboardingComplete: true };
    const unfinishedLamp = createWhiteLamp('unfinished-lamp', { onboardingComplete: false });
    store.dispatch(deviceActions.addDevice(createWhiteLamp('lamp', { onboardingComplete: true })));
    store.dispatch(deviceActions.addDevice(strip));
    store.dispatch(deviceActions.addDevice(unfinishedLamp)); // doesn't count, because its setup isn't complete
  });

  // LED strips count as lamps, but lamps don't count as LED strips.
  it.each([
    [
      'a new lamp is called "Lamp 3", after one lamp and one LED strip',
      { product_id: ProductIds.G95, name: 'Lamp 3' },
    ],
    [
      'a new LED strip is called "Bandix Basic 2", after one LED strip',
      { product_id: ProductIds.LED_STRIP_RGBCW, name: 'Bandix Basic 2' },
    ],
    ['the first vacuum is called "Puvra", without a number', { product_id: ProductIds.ZR2, name: 'Puvra' }],
    [
      'a device of an unknown kind is called "Lamp", without a number',
      { product_id: 'unheard-of', name: 'Lamp' },
    ],
  ])('%s', (_, { product_id, name }) => {
    expect(createRecord({ ...NEW_LAMP, product_id }).name).toBe(name);
  });
});

it('a new device is stored with its own ids, as not yet set up', () => {
  expect(createRecord(NEW_LAMP)).toMatchObject({
    localDeviceId: NEW_LAMP.unit_id,
    manufacturerId: NEW_LAMP.manufacturer_id,
    onboardingComplete: false,
  });
});

describe('the slots for routines and timers', () => {
  it('are 12 from hardware revision 3 on, and 16 before', () => {
    expect(createRecord({ ...NEW_LAMP, hw_version: '3' }).openSlotCount).toBe(12);
    expect(createRecord({ ...NEW_LAMP, hw_version: '2' }).openSlotCount).toBe(16);
  });

  // The values of `slotTrackStatus`, which says who counts the free slots.
  const COUNTED_BY_DEVICE = 'device';
  const COUNTED_BY_APP = 'local';

  it('are counted by lamps from firmware V1.1.1.103 on, and for older ones by the app', () => {
    expect(createRecord({ ...NEW_LAMP, fw_version: 'V1.1.1.103' }).slotTrackStatus).toBe(COUNTED_BY_DEVICE);
    expect(createRecord({ ...NEW_LAMP, fw_version: 'V1.1.1.102' }).slotTrackStatus).toBe(COUNTED_BY_APP);
  });

  it('are counted by air purifiers with any firmware', () => {
    const purifier = { ...NEW_LAMP, product_id: ProductIds.AIR_PUVRA, fw_version: 'V1.1.1.102' };
    expect(createRecord(purifier).slotTrackStatus).toBe(COUNTED_BY_DEVICE);
  });
});

describe('a new vacuum', () => {
  const vacuum = { ...NEW_LAMP, product_id: ProductIds.ZR2, manufacturer_id: 'wrong' };

  it('notifies the user of its errors', () => {
    expect(createRecord(vacuum).notificationPermissions).toEqual({ errors: true });
  });

  it('gets its real manufacturer, because vacuums report a wrong one', () => {
    const REAL_MANUFACTURER = '29384439-01e8-4354-b74b-12a74d2b791c';
    expect(createRecord(vacuum).manufacturerId).toBe(REAL_MANUFACTURER);
  });
});
