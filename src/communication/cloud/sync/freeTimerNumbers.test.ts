import { afterEach, beforeEach, describe, expect, it } from 'vitest';
import { dispatch } from '#/core/store/storeAccess';
import { createTestStore } from '#/core/store/testing/createTestStore';
import { timerActions, timersSlice } from '#/devices/schedules/timersSlice';
import { useCloudHealthCheckStore } from '../api/cloudHealthCheck';
import { findFreeNumber } from './freeNumbers';
import { settingsSyncSlice } from './settingsSyncSlice';
import { removeTimerOnOtherPhone, removeTimerOnThisPhone } from './testing/removeTimer';

// Devices know timers only by their numbers, from 1 to 99. Some phones and devices may not know of a removal yet, so the
// app keeps a note of each removed timer, and avoids its number.

beforeEach(() => void createTestStore([settingsSyncSlice, timersSlice]));
afterEach(() => useCloudHealthCheckStore.getState().setIsConnected(true));

describe('a new timer gets', () => {
  const LAST_NUMBER = 99;
  const addTimer = (id: number) =>
    dispatch(timerActions.addTimer({ id, name: 'Tea', duration: 60_000, tasks: [] }));

  it('the number of a timer that was just removed only if no other is free', () => {
    removeTimerOnOtherPhone(2);
    removeTimerOnThisPhone(1);
    expect(findFreeNumber('timers')).toBe(3);

    for (let id = 3; id <= LAST_NUMBER; id++) addTimer(id);
    expect(findFreeNumber('timers')).toBe(1); // the lower of the two
  });

  // Two phones that can't reach the cloud would otherwise often choose the same number.
  it('a random number while the cloud is down', () => {
    useCloudHealthCheckStore.getState().setIsConnected(false);
    const free = [3, 50, 98, LAST_NUMBER];
    for (let id = 2; id <= LAST_NUMBER; id++) if (!free.includes(id)) addTimer(id);
    removeTimerOnThisPhone(1); // so 1 must not be chosen either

    const chosen = Array.from({ length: 400 }, () => findFreeNumber('timers'));

    expect(new Set(chosen)).toEqual(new Set(free));
    // On average, each of the four is chosen 100 times. Half of that is practically certain.
    for (const id of free) expect(chosen.filter((number) => number === id).length).toBeGreaterThan(50);
  });
});
