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
} from './devicesSlice';
import { createWhiteLamp } from './testing/deviceRecords';
import { updateExistingDevice } from './updateExistingDevice';

// The app's store has a record of each device, even before its setup is finished. These tests change the records.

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
  const nameThatEveryObjectHas = 'constructor';

  it.each(['new lamp', nameThatEveryObjectHas])(
    'creates a record, even with the id "%s"',
    (localDeviceId) => {
      dispatch(deviceActions.updateDevice({ localDeviceId, name: 'Lamp' }));
      expect(getAllDevices(getState())).toMatchObject([{ localDeviceId, name: 'Lamp' }]);
    },
  );

  it('doesn’t add it to the list of devices that are set up', () => {
    dispatch(deviceActions.updateDevice({ localDeviceId: 'new lamp', name: 'Lamp' }));
    expect(getDeviceList(getState())).toEqual([]);
  });
});

// Unlike the action `updateDevice`, `updateExistingDevice` creates no records.
describe('a late response from a device', () => {
  const response = { localDeviceId: 'lamp', openSlotCount: 4 };

  it('updates the device', () => {
    add(createWhiteLamp('lamp'));
    updateExistingDevice(response);
    expect(getAllDevices(getState())).toMatchObject([response]);
  });

  it('doesn’t restore the device if it was removed', () => {
    add(createWhiteLamp('lamp'));
    dispatch(deviceActions.removeDevice({ localDeviceId: 'lamp' }));
    updateExistingDevice(response);
    expect(getAllDevices(getState())).toEqual([]);
  });
});

function add(...devices: DeviceRecord[]) {
  for (const device of devices) dispatch(deviceActions.addDevice(device));
}
