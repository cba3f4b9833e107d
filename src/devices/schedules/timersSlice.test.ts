import { beforeEach, expect, it } from 'vitest';
import { createTestStore } from '#/core/store/testing/createTestStore';
import { getTimers, type Timer, timerActions, timersSlice } from './timersSlice';

const tea: Timer = { id: 1, name: 'Tea', duration: 300_000, tasks: [] };
const eggs: Timer = { id: 50, name: 'Eggs', duration: 480_000, tasks: [] };

const openStore = () => createTestStore([timersSlice]);
let store: ReturnType<typeof openStore>;

beforeEach(() => {
  store = openStore();
});

it('sorts timers by id', () => {
  store.dispatch(timerActions.addTimer(eggs));
  store.dispatch(timerActions.addTimer(tea));

  expect(getTimers(store.getState())).toEqual([tea, eggs]);
});

it('replaces a whole timer with its update', () => {
  store.dispatch(timerActions.addTimer({ ...tea, savedDevices: ['lamp'] }));

  store.dispatch(timerActions.updateTimer(tea));

  expect(getTimers(store.getState())).toEqual([tea]);
});

it('deletes only the timer with the id', () => {
  store.dispatch(timerActions.addTimer(tea));
  store.dispatch(timerActions.addTimer(eggs));

  store.dispatch(timerActions.deleteTimer(eggs.id));

  expect(getTimers(store.getState())).toEqual([tea]);
});
