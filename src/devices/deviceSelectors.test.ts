import { beforeEach, describe, expect, it } from 'vitest';
import { createTestStore } from '#/core/store/testing/createTestStore';
import {
  type DeviceRecord,
  deviceActions,
  devicesSlice,
  getDeviceById,
  getDeviceState,
  getDevicesByIdList,
  getRESTCapabilityDevices,
  isAnyDeviceUpdating,
  isDevice,
} from './devicesSlice';
import { createWhiteLamp } from './testing/deviceRecords';

// The store has a record of each device, even before its setup is finished. These tests read the records.

const openStore = () => createTestStore([devicesSlice]);
let store: ReturnType<typeof openStore>;

beforeEach(() => {
  store = openStore();
});

function add(...devices: DeviceRecord[]) {
  for (const device of devices) store.dispatch(deviceActions.addDevice(device));
}

describe('devices that are looked up by their ids', () => {
  it('have the order of the ids, with undefined for an unknown one', () => {
    const lamp = createWhiteLamp('lamp');
    const otherLamp = createWhiteLamp('other lamp');
    add(lamp, otherLamp);

    const ids = ['other lamp', 'unknown', 'lamp'];
    expect(getDevicesByIdList(ids)(store.getState())).toEqual([otherLamp, undefined, lamp]);
  });

  it('aren’t found under names that every object has', () => {
    expect(getDeviceById('toString')(store.getState())).toBeUndefined();
  });
});

describe('devices that accept requests over HTTP', () => {
  it('are those from the second hardware revision on', () => {
    const setUp = { onboardingComplete: true };
    const second = createWhiteLamp('second', { ...setUp, hardwareRevision: '2' });
    const third = createWhiteLamp('third', { ...setUp, hardwareRevision: '3' });
    add(
      createWhiteLamp('first', { ...setUp, hardwareRevision: '1' }),
      createWhiteLamp('unknown', { ...setUp, hardwareRevision: '' }),
      createWhiteLamp('invalid', { ...setUp, hardwareRevision: 'x2' }),
      second,
      third,
    );
    expect(getRESTCapabilityDevices(store.getState())).toEqual([second, third]);
  });

  it('don’t include those that aren’t set up yet', () => {
    add(createWhiteLamp('new lamp', { onboardingComplete: false, hardwareRevision: '3' }));
    expect(getRESTCapabilityDevices(store.getState())).toEqual([]);
  });
});

it('a firmware update is noticed even while its device is still being set up', () => {
  add(createWhiteLamp('lamp'));
  expect(isAnyDeviceUpdating(store.getState())).toBe(false);

  add(createWhiteLamp('new lamp', { onboardingComplete: false, updateState: 'INSTALLING' }));
  expect(isAnyDeviceUpdating(store.getState())).toBe(true);
});

describe('the preset that the user has chosen for a lamp', () => {
  it.each([
    ['is returned', { stored: 7, expected: 7 }],
    ['is the default if none is stored', { stored: undefined, expected: 'default' }],
    ['is the default if zero is stored, which counts as none', { stored: 0, expected: 'default' }],
  ])('%s', (_, { stored, expected }) => {
    add(createWhiteLamp('lamp'));
    store.dispatch(deviceActions.setDeviceState({ localDeviceId: 'lamp', key: 'preset', state: stored }));
    expect(readPreset('lamp')).toBe(expected);
  });

  it('is null if the lamp is unknown', () => {
    expect(readPreset('unknown')).toBeNull();
  });

  function readPreset(localDeviceId: string) {
    return getDeviceState<unknown>(localDeviceId, 'preset', 'default')(store.getState());
  }
});

it('devices differ from rooms by their local id, which can’t be empty', () => {
  expect(isDevice({ localDeviceId: 'lamp' })).toBe(true);
  expect(isDevice({ localDeviceId: '' })).toBe(false);
  expect(isDevice({ id: 'kitchen', name: 'Kitchen' })).toBe(false);
});
