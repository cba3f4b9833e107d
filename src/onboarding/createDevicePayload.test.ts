/*
 * Checks the record that `createDevicePayload` builds for a new device: its name and number, its
 * ids, its slots and the fields special to vacuums. The tests pass `NEW_LAMP`, mostly with a
 * changed field or two, through `createRecord` and compare only the fields they are about. The
 * name also depends on the devices already in the store, so each test starts with a new store.
 */
import { beforeEach, describe, expect, it } from 'vitest';
import { ProductIds } from '#/core/productIds';
import { dispatch } from '#/core/store/storeAccess';
import { createTestStore } from '#/core/store/testing/createTestStore';
import { deviceActions, devicesSlice } from '#/devices/devicesSlice';
import { createWhiteLamp } from '#/devices/testing/records';
import { createDevicePayload } from './createDevicePayload';
import { NEW_LAMP } from './testing/newLamp';

// When a setup starts, the app creates a record from what the new device has reported about itself.

const VACUUM = ProductIds.ZR2; // its name in the app is "Puvra"
const AIR_PURIFIER = ProductIds.AIR_PUVRA;

// `createDevicePayload` finds the home's other devices in this store.
beforeEach(() => void createTestStore([devicesSlice]));

/**
 * The network's name, the key and the token are fixed, since no test here looks at them.
 */
const createRecord = (reported: typeof NEW_LAMP) =>
  createDevicePayload({ device: reported, ssid: 'Home', aesKey: 'key', accessToken: 'token' });

describe('the name of a new device', () => {
  const lamp = createWhiteLamp('lamp', { onboardingComplete: true });
  const strip = { localDeviceId: 'strip', productId: ProductIds.LED_STRIP_RGBCW, onboardingComplete: true };
  // `createDevicePayload` doesn't check this flag itself; it counts the devices that
  // `getDeviceList` returns.
  const unfinishedLamp = createWhiteLamp('unfinished-lamp', { onboardingComplete: false });

  // The number is one more than the matching devices: a lamp and a strip both match a new G95, so
  // it becomes "Lamp 3". A product of unknown kind gets its name before anything is counted, hence
  // no number in spite of two devices.
  it.each([
    [
      'has no number if it is the first of its kind',
      { home: [lamp, strip], productId: VACUUM, name: 'Puvra' },
    ],
    [
      'counts the lamps and LED strips of the home if it is a lamp',
      { home: [lamp, strip], productId: ProductIds.G95, name: 'Lamp 3' },
    ],
    [
      'counts only the LED strips if it is an LED strip',
      { home: [lamp, strip], productId: ProductIds.LED_STRIP_RGBCW, name: 'Bandix Basic 2' },
    ],
    [
      'doesn’t count lamps whose setup isn’t complete',
      { home: [lamp, unfinishedLamp], productId: ProductIds.G95, name: 'Lamp 2' },
    ],
    ['is "Lamp" if its kind is unknown', { home: [lamp, strip], productId: 'unheard-of', name: 'Lamp' }],
  ])('%s', (_, { home, productId, name }) => {
    // The devices must be in the store before the record is created, because the name is worked
    // out from the state at that moment.
    for (const device of home) dispatch(deviceActions.addDevice(device));

    expect(createRecord({ ...NEW_LAMP, product_id: productId }).name).toBe(name);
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
  // Written out instead of taken from `SlotTrackStatus`, so a changed value in the record makes
  // these tests fail.
  const COUNTED_BY_APP = 'local';

  // The two versions lie directly on either side of the limit.
  it('are counted by lamps from firmware V1.1.1.103 on, and for older ones by the app', () => {
    expect(createRecord({ ...NEW_LAMP, fw_version: 'V1.1.1.103' }).slotTrackStatus).toBe(COUNTED_BY_DEVICE);
    expect(createRecord({ ...NEW_LAMP, fw_version: 'V1.1.1.102' }).slotTrackStatus).toBe(COUNTED_BY_APP);
  });

  // The firmware is the one for which a lamp leaves the counting to the app, so this shows that
  // the limit applies to lamps only.
  it('are counted by air purifiers with any firmware', () => {
    const purifier = { ...NEW_LAMP, product_id: AIR_PURIFIER, fw_version: 'V1.1.1.102' };
    expect(createRecord(purifier).slotTrackStatus).toBe(COUNTED_BY_DEVICE);
  });
});

describe('a new vacuum', () => {
  // The id 'wrong' would turn up in the record if the reported manufacturer were kept.
  const vacuum = { ...NEW_LAMP, product_id: VACUUM, manufacturer_id: 'wrong' };

  it('notifies the user of its errors', () => {
    expect(createRecord(vacuum).notificationPermissions).toEqual({ errors: true });
  });

  it('gets its real manufacturer, because vacuums report a wrong one', () => {
    const REAL_MANUFACTURER = '29384439-01e8-4354-b74b-12a74d2b791c';
    expect(createRecord(vacuum).manufacturerId).toBe(REAL_MANUFACTURER);
  });
});
