import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { dispatch, getState } from '#/core/store/storeAccess';
import { createTestStore } from '#/core/store/testing/createTestStore';
import {
  type DeviceRecord,
  deviceActions,
  devicesSlice,
  getAllDevices,
  getDeviceById,
  getDeviceList,
  getDeviceState,
  getDevicesByIdList,
  getRESTCapabilityDevices,
  isAnyDeviceUpdating,
  isDevice,
} from './devicesSlice';
import { createWhiteLamp } from './testing/records';

// The app's store has a record of each device, even before its setup is finished.

// `dispatch` and `getState` use this store.
beforeEach(() => void createTestStore([devicesSlice]));

describe('an update of a device', () => {
  afterEach(() => void vi.useRealTimers());

  it('replaces the given fields and keeps all others, even those of a newer app', () => {
    const lamp = createWhiteLamp('lamp', { name: 'Lamp', fade: { in: 1, out: 2 } });
    const fieldOfNewerApp = { smell: 'fresh' };
    add({ ...lamp, ...fieldOfNewerApp });

    dispatch(deviceActions.updateDevice({ localDeviceId: 'lamp', fade: { in: 3, out: 0 } }));

    expect(getDeviceById('lamp')(getState())).toEqual({
      ...lamp,
      ...fieldOfNewerApp,
      fade: { in: 3, out: 0 },
      updatedAt: expect.any(Number),
    });
  });

  it('is dated by the app’s clock, even if it contains another time', () => {
    add(createWhiteLamp('lamp'));
    vi.setSystemTime(5000);
    dispatch(deviceActions.updateDevice({ localDeviceId: 'lamp', updatedAt: 1 }));
    expect(getDeviceById('lamp')(getState())?.updatedAt).toBe(5000);
  });
});

it.each([
  ['an unknown device', 'new lamp'],
  ['a device whose id is a name that every object has', 'constructor'],
])('an update of %s creates the record of a device that isn’t set up yet', (_, localDeviceId) => {
  dispatch(deviceActions.updateDevice({ localDeviceId, name: 'Lamp' }));
  expect(getAllDevices(getState())).toMatchObject([{ localDeviceId, name: 'Lamp' }]);
  expect(getDeviceList(getState())).toEqual([]);
});

describe('devices that are looked up by their ids', () => {
  it('have the order of the ids, with undefined for an unknown one', () => {
    const lamp = createWhiteLamp('lamp');
    const otherLamp = createWhiteLamp('other lamp');
    add(lamp, otherLamp);

    const ids = ['other lamp', 'unknown', 'lamp'];
    expect(getDevicesByIdList(ids)(getState())).toEqual([otherLamp, undefined, lamp]);
  });

  it('aren’t found under names that every object has', () => {
    expect(getDeviceById('toString')(getState())).toBeUndefined();
  });
});

describe('requests over HTTP are accepted', () => {
  it('by devices from the second hardware revision on', () => {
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
    expect(getRESTCapabilityDevices(getState())).toEqual([second, third]);
  });

  it('only by devices that are set up', () => {
    const ready = createWhiteLamp('ready', { onboardingComplete: true, hardwareRevision: '3' });
    const unfinished = createWhiteLamp('unfinished', { onboardingComplete: false, hardwareRevision: '3' });
    add(ready, unfinished);
    expect(getRESTCapabilityDevices(getState())).toEqual([ready]);
  });
});

it('a firmware update is noticed even while its device is still being set up', () => {
  add(createWhiteLamp('lamp'));
  expect(isAnyDeviceUpdating(getState())).toBe(false);

  add(createWhiteLamp('new lamp', { onboardingComplete: false, updateState: 'INSTALLING' }));
  expect(isAnyDeviceUpdating(getState())).toBe(true);
});

describe('the preset of a lamp', () => {
  const readPreset = () => getDeviceState<unknown>('lamp', 'preset', 'default')(getState());

  it.each([
    ['is the one that the user has chosen', { record: { state: { preset: 7 } }, preset: 7 }],
    ['is the default if the user has chosen 0', { record: { state: { preset: 0 } }, preset: 'default' }],
    ['is the default if the user has chosen none', { record: {}, preset: 'default' }],
  ])('%s', (_, { record, preset }) => {
    add(createWhiteLamp('lamp', record));
    expect(readPreset()).toBe(preset);
  });

  it('is null if the lamp is unknown', () => {
    add(createWhiteLamp('other lamp'));
    expect(readPreset()).toBeNull();
  });

  it('is stored in the lamp’s record, which the app shares with other phones', () => {
    add(createWhiteLamp('lamp'));
    dispatch(deviceActions.setDeviceState({ localDeviceId: 'lamp', key: 'preset', state: 7 }));
    expect(getDeviceById('lamp')(getState())?.state).toEqual({ preset: 7 });
  });
});

it('only a record with a local id is a device', () => {
  const room = { id: 'kitchen', name: 'Kitchen' };
  expect(isDevice({ localDeviceId: 'lamp' })).toBe(true);
  expect(isDevice(room)).toBe(false);
  expect(isDevice({ ...room, localDeviceId: '' })).toBe(false);
});

function add(...devices: DeviceRecord[]) {
  for (const device of devices) dispatch(deviceActions.addDevice(device));
}
