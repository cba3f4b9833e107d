import { beforeEach, describe, expect, it } from 'vitest';
import { dispatch, getState } from '#/core/store/storeAccess';
import { createTestStore } from '#/core/store/testing/createTestStore';
import { getTimers, type Timer, timerActions, timersSlice } from './timersSlice';

describe('the list of timers', () => {
  const tea: Timer = { id: 1, name: 'Tea', duration: 300_000, tasks: [] };
  const eggs: Timer = { id: 50, name: 'Eggs', duration: 480_000, tasks: [] };

  beforeEach(() => void createTestStore([timersSlice]));

  it('is sorted by id', () => {
    dispatch(timerActions.addTimer(eggs));
    dispatch(timerActions.addTimer(tea));
    expect(getTimers(getState())).toEqual([tea, eggs]);
  });

  it('contains nothing of a timer’s old version after an update', () => {
    const runningTea = { ...tea, runningUntil: 1_798_761_600_000, savedDevices: ['lamp'] };
    dispatch(timerActions.addTimer(runningTea));
    dispatch(timerActions.updateTimer(tea));
    expect(getTimers(getState())).toEqual([tea]);
  });

  it('loses only the timer that is deleted', () => {
    dispatch(timerActions.addTimer(tea));
    dispatch(timerActions.addTimer(eggs));
    dispatch(timerActions.deleteTimer(eggs.id));
    expect(getTimers(getState())).toEqual([tea]);
  });
});
