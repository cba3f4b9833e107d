import { beforeEach, describe, expect, it } from 'vitest';
import { dispatch, getState } from '#/core/store/storeAccess';
import { createTestStore } from '#/core/store/testing/createTestStore';
import { deviceActions, devicesSlice, getAllDevices } from './devicesSlice';
import { createWhiteLamp } from './testing/records';
import { updateExistingDevice } from './updateExistingDevice';

// Unlike the action `updateDevice`, `updateExistingDevice` creates no records.
describe('a late response from a device', () => {
  const response = { localDeviceId: 'lamp', openSlotCount: 4 };

  beforeEach(() => {
    createTestStore([devicesSlice]);
    dispatch(deviceActions.addDevice(createWhiteLamp('lamp')));
  });

  it('updates the device', () => {
    updateExistingDevice(response);
    expect(getAllDevices(getState())).toMatchObject([response]);
  });

  it('doesn’t restore the device if it was removed', () => {
    dispatch(deviceActions.removeDevice({ localDeviceId: 'lamp' }));
    updateExistingDevice(response);
    expect(getAllDevices(getState())).toEqual([]);
  });
});
