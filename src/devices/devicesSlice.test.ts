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
import { createWhiteLamp } from './testing/deviceRecords';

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

describe('an update of an unknown device', () => {
  it('creates a record, but doesn’t add it to the devices that are set up', () => {
    dispatch(deviceActions.updateDevice({ localDeviceId: 'new lamp', name: 'Lamp' }));
    expect(getAllDevices(getState())).toMatchObject([{ localDeviceId: 'new lamp', name: 'Lamp' }]);
    expect(getDeviceList(getState())).toEqual([]);
  });

  it('creates a record even if its id is a name that every object has', () => {
    dispatch(deviceActions.updateDevice({ localDeviceId: 'constructor', name: 'Lamp' }));
    expect(getAllDevices(getState())).toMatchObject([{ localDeviceId: 'constructor', name: 'Lamp' }]);
  });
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
    expect(getRESTCapabilityDevices(getState())).toEqual([second, third]);
  });

  it('don’t include those that aren’t set up yet', () => {
    add(createWhiteLamp('new lamp', { onboardingComplete: false, hardwareRevision: '3' }));
    expect(getRESTCapabilityDevices(getState())).toEqual([]);
  });
});

it('a firmware update is noticed even while its device is still being set up', () => {
  add(createWhiteLamp('lamp'));
  expect(isAnyDeviceUpdating(getState())).toBe(false);

  add(createWhiteLamp('new lamp', { onboardingComplete: false, updateState: 'INSTALLING' }));
  expect(isAnyDeviceUpdating(getState())).toBe(true);
});

describe('the preset that the user has chosen for a lamp', () => {
  beforeEach(() => add(createWhiteLamp('lamp')));

  it('is returned', () => {
    dispatch(deviceActions.setDeviceState({ localDeviceId: 'lamp', key: 'preset', state: 7 }));
    expect(readPreset('lamp')).toBe(7);
  });

  it('is the default if none is stored', () => {
    expect(readPreset('lamp')).toBe('default');
  });

  it('is null if the lamp is unknown', () => {
    expect(readPreset('unknown')).toBeNull();
  });

  function readPreset(localDeviceId: string) {
    return getDeviceState<unknown>(localDeviceId, 'preset', 'default')(getState());
  }
});

it('only a record with a local id is a device', () => {
  expect(isDevice({ localDeviceId: 'lamp' })).toBe(true);
  expect(isDevice({ id: 'kitchen', localDeviceId: '' })).toBe(false); // a room
});

function add(...devices: DeviceRecord[]) {
  for (const device of devices) dispatch(deviceActions.addDevice(device));
}
