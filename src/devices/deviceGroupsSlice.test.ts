import { expect, it } from 'vitest';
import { dispatch, getState } from '#/core/store/storeAccess';
import { createTestStore } from '#/core/store/testing/createTestStore';
import { deviceGroupActions, deviceGroupsSlice, getDeviceGroupById } from './deviceGroupsSlice';
import { createWhiteLamp } from './testing/records';

// The app always passes the whole group.
it('an update of a group replaces the whole group', () => {
  createTestStore([deviceGroupsSlice]);
  const group = { id: 'all', name: 'All', type: 'group' as const, devices: [createWhiteLamp('lamp')] };
  const groupWithFade = { ...group, temp_fade: { in: 1, out: 1 } };
  dispatch(deviceGroupActions.addDeviceGroup(groupWithFade));

  dispatch(deviceGroupActions.updateDeviceGroup(group));

  expect(getDeviceGroupById('all')(getState())).toEqual(group);
});
