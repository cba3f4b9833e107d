import { afterEach, beforeEach, expect, it, type MockInstance, vi } from 'vitest';
import { timerCommands } from '#/control/routines/timerCommands';
import { openTestControls } from '#/control/testing/openTestControls';
import { createTeaTimer } from '#/control/testing/schedules';
import { timerActions } from '#/devices/schedules/timersSlice';
import { TimersListView } from './TimersListView';

// At its end, a timer still needs its slot on each device until the device has carried out the tasks.

const ended = createTeaTimer(['lamp'], { runningUntil: Date.now(), savedDevices: ['lamp'] });

let home: ReturnType<typeof openTestControls>;
let updateSlots: MockInstance;
const getStored = () => home.store.getState().timers[ended.id];

beforeEach(async () => {
  vi.useFakeTimers({ toFake: ['Date', 'setTimeout', 'clearTimeout'] }); // the tests skip some seconds
  home = openTestControls();
  home.addDevice('lamp', {});
  updateSlots = vi.spyOn(timerCommands, 'updateDeviceSlot');
  home.store.dispatch(timerActions.addTimer(ended));
  home.show(<TimersListView />);
  await expect.poll(() => getStored()?.runningUntil).toBe(0);
});
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

it('a timer keeps its slots on devices for two seconds after its end', async () => {
  await vi.advanceTimersByTimeAsync(1500);
  expect(updateSlots).not.toHaveBeenCalled();

  await vi.advanceTimersByTimeAsync(500);
  expect(updateSlots).toHaveBeenCalledExactlyOnceWith(ended, 'delete');
});

it('a timer that the user starts again right after its end keeps running', async () => {
  const startedAgain = { ...ended, runningUntil: Date.now() + 60_000 };
  home.store.dispatch(timerActions.updateTimer(startedAgain));

  await vi.advanceTimersByTimeAsync(10_000);

  expect(updateSlots).toHaveBeenCalledExactlyOnceWith(ended, 'delete'); // the app has dealt with the first end
  expect(getStored()).toEqual(startedAgain);
});

it('a timer that the user removes right after its end stays removed', async () => {
  home.store.dispatch(timerActions.deleteTimer(ended.id));

  await vi.advanceTimersByTimeAsync(10_000);

  expect(updateSlots).toHaveBeenCalledExactlyOnceWith(ended, 'delete'); // the app has dealt with the end
  expect(getStored()).toBeUndefined();
});
