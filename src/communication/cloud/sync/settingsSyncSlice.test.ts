import { expect, it } from 'vitest';
import type { ListTimes } from '#/core/changeTimes';
import { removedAt } from '../testing/createPhoneStore';
import { settingsSyncActions, settingsSyncSlice } from './settingsSyncSlice';

// This is more than the number of arguments that a function can take.
it('a home can have had 150,000 rooms that were removed', () => {
  const times: ListTimes = {};
  for (let time = 0; time < 150_000; time++) times[`removed-room-${time}`] = removedAt(time);

  const received = settingsSyncActions.noteReceived({ name: 'rooms', times, unsaved: {} });

  const { latest } = settingsSyncSlice.reducer(undefined, received);
  expect(latest).toBe(149_999); // the time of the last removal
});
