import { beforeEach, describe, expect, it } from 'vitest';
import { createTestStore } from '#/core/store/testing/createTestStore';
import { getTimers, type Timer, timerActions, timersSlice } from './timersSlice';

describe('the list of timers', () => {
  const tea: Timer = { id: 1, name: 'Tea', duration: 300_000, tasks: [] };
  const eggs: Timer = { id: 50, name: 'Eggs', duration: 480_000, tasks: [] };

  const openStore = () => createTestStore([timersSlice]);
  let store: ReturnType<typeof openStore>;
  beforeEach(() => {
    store = openStore();
  });

  it('is sorted by id', () => {
    store.dispatch(timerActions.addTimer(eggs));
    store.dispatch(timerActions.addTimer(tea));
    expect(getTimers(store.getState())).toEqual([tea, eggs]);
  });

  it('contains nothing of a timer’s old version after an update', () => {
    const runningTea = { ...tea, runningUntil: 1_798_761_600_000, savedDevices: ['lamp'] };
    store.dispatch(timerActions.addTimer(runningTea));
    store.dispatch(timerActions.updateTimer(tea));
    expect(getTimers(store.getState())).toEqual([tea]);
  });

  it('loses only the timer that is deleted', () => {
    store.dispatch(timerActions.addTimer(tea));
    store.dispatch(timerActions.addTimer(eggs));
    store.dispatch(timerActions.deleteTimer(eggs.id));
    expect(getTimers(store.getState())).toEqual([tea]);
  });
});
