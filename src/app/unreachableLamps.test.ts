import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { type BedsideLamp, startBedsideLamp } from './testing/startBedsideLamp';

// Lamps store routines and timers, and run them without the app. If a lamp is unplugged, the app has to update it later.

let lamp: BedsideLamp;
beforeEach(async () => {
  lamp = await startBedsideLamp();
});
afterEach(() => lamp.close());

it('a lamp that was unplugged gets a new routine even if the cloud fails', async () => {
  await lamp.unplug();
  lamp.cloudFails(); // so the app can't check whether another phone has changed the routine
  lamp.userCreatesRoutine();

  await lamp.plugIn();

  await vi.waitFor(() => expect(lamp.getSchedules()).toEqual(['Wakeup']));
});

it('a timer that was deleted while its lamp was unplugged is removed from the lamp after an app restart', async () => {
  await lamp.userStartsTimer();
  expect(lamp.getSchedules()).toEqual(['Tea']);

  await lamp.unplug();
  await lamp.userDeletesTimer();
  await lamp.restartApp();
  await lamp.plugIn();

  await vi.waitFor(() => expect(lamp.getSchedules()).toEqual([]));
});
