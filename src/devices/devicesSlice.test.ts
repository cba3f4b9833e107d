import { beforeEach, describe, expect, it, vi } from 'vitest';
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
import { updateExistingDevice } from './updateExistingDevice';

const openStore = () => createTestStore([devicesSlice]);
let store: ReturnType<typeof openStore>;

beforeEach(() => {
  store = openStore();
});

describe('an update of a device', () => {
  it('replaces its fields, sets the time and keeps everything else, even unknown fields', () => {
    const fromNewerApp = { unknownField: true };
    const lamp = { ...createWhiteLamp('lamp', { name: 'Lamp', fade: { in: 1, out: 2 } }), ...fromNewerApp };
    const now = 5000;
    add(lamp);

    vi.setSystemTime(now);
    store.dispatch(
      deviceActions.updateDevice({ localDeviceId: 'lamp', fade: { in: 3, out: 0 }, updatedAt: 1 }),
    );
    vi.useRealTimers();

    expect(getDeviceById('lamp')(store.getState())).toEqual({
      ...lamp,
      fade: { in: 3, out: 0 },
      updatedAt: now,
    });
  });

  it('doesn’t restore the device if it was removed, and only the response is late', () => {
    add(createWhiteLamp('lamp'));

    updateExistingDevice({ localDeviceId: 'lamp', openSlotCount: 4 });
    updateExistingDevice({ localDeviceId: 'removed lamp', openSlotCount: 4 });

    expect(getAllDevices(store.getState())).toMatchObject([{ localDeviceId: 'lamp', openSlotCount: 4 }]);
  });

  it('creates a record that isn’t in the device list if the device is unknown', () => {
    // The id is also the name of a property that every object has.
    store.dispatch(deviceActions.updateDevice({ localDeviceId: 'constructor', name: 'Late lamp' }));

    expect(getAllDevices(store.getState())).toMatchObject([
      { localDeviceId: 'constructor', name: 'Late lamp' },
    ]);
    expect(getDeviceList(store.getState())).toEqual([]);
  });
});

describe('finding devices', () => {
  it('by id keeps the order of the ids, with undefined for unknown ones', () => {
    const lamp = createWhiteLamp('lamp');
    const otherLamp = createWhiteLamp('other lamp');
    add(lamp, otherLamp);

    const ids = ['other lamp', 'unknown', 'lamp'];
    expect(getDevicesByIdList(ids)(store.getState())).toEqual([otherLamp, undefined, lamp]);
  });

  it('by id finds nothing for the names of properties that every object has', () => {
    expect(getDeviceById('toString')(store.getState())).toBeUndefined();
  });

  it('with a REST interface finds those from the second revision, once they are set up', () => {
    const setUp = { onboardingComplete: true };
    const second = createWhiteLamp('second revision', { ...setUp, hardwareRevision: '2' });
    const third = createWhiteLamp('third revision', { ...setUp, hardwareRevision: '3' });
    add(
      createWhiteLamp('first revision', { ...setUp, hardwareRevision: '1' }),
      createWhiteLamp('no revision', { ...setUp, hardwareRevision: '' }),
      createWhiteLamp('invalid revision', { ...setUp, hardwareRevision: 'x2' }),
      createWhiteLamp('not set up', { onboardingComplete: false, hardwareRevision: '3' }),
      second,
      third,
    );

    expect(getRESTCapabilityDevices(store.getState())).toEqual([second, third]);
  });

  it('that are updating also finds one that is still being set up', () => {
    add(createWhiteLamp('lamp'));
    expect(isAnyDeviceUpdating(store.getState())).toBe(false);

    add(createWhiteLamp('new lamp', { onboardingComplete: false, updateState: 'INSTALLING' }));
    expect(isAnyDeviceUpdating(store.getState())).toBe(true);
  });
});

describe('a value that the app stores for a device', () => {
  const readSlot = (localDeviceId: string) =>
    getDeviceState<unknown>(localDeviceId, 'slot', 'default')(store.getState());

  it.each([
    ['the stored one', { stored: 7, expected: 7 }],
    ['the default instead of zero', { stored: 0, expected: 'default' }],
    ['the default if nothing is stored', { stored: undefined, expected: 'default' }],
  ])('is %s', (_, { stored, expected }) => {
    add(createWhiteLamp('lamp'));

    store.dispatch(deviceActions.setDeviceState({ localDeviceId: 'lamp', key: 'slot', state: stored }));

    expect(readSlot('lamp')).toBe(expected);
  });

  it('is null if the device is unknown', () => {
    expect(readSlot('unknown')).toBeNull();
  });
});

it('distinguishes devices from rooms', () => {
  expect(isDevice(createWhiteLamp('lamp'))).toBe(true);
  expect(isDevice(createWhiteLamp(''))).toBe(false);
  expect(isDevice({ id: 'kitchen', name: 'Kitchen' })).toBe(false);
});

function add(...devices: DeviceRecord[]) {
  for (const device of devices) store.dispatch(deviceActions.addDevice(device));
}
