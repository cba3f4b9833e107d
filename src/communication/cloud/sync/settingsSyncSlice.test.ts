import { expect, it } from 'vitest';
import type { ListTimes } from '#/core/changeTimes';
import { settingsSyncActions, settingsSyncSlice } from './settingsSyncSlice';

it('accepts more removed records than a function can take arguments', () => {
  const times: ListTimes = {};
  for (let time = 0; time < 150_000; time++) times[`removed-room-${time}`] = { removed: { 0: time } };

  const received = settingsSyncActions.noteReceived({ name: 'rooms', times, unsaved: {} });
  expect(settingsSyncSlice.reducer(undefined, received).latest).toBe(149_999);
});
