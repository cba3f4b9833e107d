import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { openTestControls } from '#/control/testing/openTestControls';
import { createTeaTimer, lampTask } from '#/control/testing/schedules';
import { timerActions } from '#/devices/schedules/timersSlice';
import { TimersListView } from './TimersListView';

// A lamp has a slot for each timer. At its end, a timer still needs its slot until the lamp has carried out the tasks. Old
// lamps can’t count their free slots, so the app does.

const ended = createTeaTimer(['lamp'], { runningUntil: Date.now(), savedDevices: ['lamp'] });

let home: ReturnType<typeof openTestControls>;
const getStored = () => home.store.getState().timers[ended.id];
const getFreeSlots = () => home.store.getState().devices.lamp?.openSlotCount;

beforeEach(async () => {
  vi.useFakeTimers({ toFake: ['Date', 'setTimeout', 'clearTimeout'] }); // the tests skip some seconds
  home = openTestControls();
  home.addDevice('lamp', {}, { slotTrackStatus: 'local', openSlotCount: 3 });
  home.addDevice('other lamp', {});
  home.store.dispatch(timerActions.addTimer(ended));
  home.show(<TimersListView />);
  await expect.poll(() => getStored()?.runningUntil).toBe(0);
});
afterEach(() => void vi.useRealTimers());

it('a timer keeps its slot for two seconds after its end', async () => {
  await vi.advanceTimersByTimeAsync(1500);
  expect(getFreeSlots()).toBe(3);
  expect(getStored()?.savedDevices).toEqual(['lamp']);

  await vi.advanceTimersByTimeAsync(500);
  expect(getFreeSlots()).toBe(4);
  expect(getStored()?.savedDevices).toEqual([]);
});

it('the app reads the state of a lamp after the end of its timer', async () => {
  expect(home.requestState).not.toHaveBeenCalled();

  await vi.advanceTimersByTimeAsync(2000);

  expect(home.requestState).toHaveBeenCalledExactlyOnceWith('lamp');
});

// A lamp that has lost power may start the countdown again when it is back.
it('a timer will be deleted later from a lamp that is out of reach at its end', async () => {
  home.setConnection('lamp', { status: 'unreachable' });

  await vi.advanceTimersByTimeAsync(2000);

  expect(getStored()).toEqual({ ...ended, runningUntil: 0, savedDevices: ['lamp'] });
  expect(home.store.getState().devices.lamp?.routinesRequireUpdate).toEqual([ended.id]);
});

it('a timer that the user starts again on another lamp right after its end keeps running', async () => {
  const onOtherLamp = { tasks: [lampTask(['other lamp'])], savedDevices: ['other lamp'] };
  const startedAgain = { ...ended, ...onOtherLamp, runningUntil: Date.now() + 60_000 };
  home.store.dispatch(timerActions.updateTimer(startedAgain));

  await vi.advanceTimersByTimeAsync(10_000);

  expect(getFreeSlots()).toBe(4); // the app has dealt with the first end
  expect(getStored()).toEqual(startedAgain);
});

it('a timer that the user removes right after its end stays removed', async () => {
  home.store.dispatch(timerActions.deleteTimer(ended.id));

  await vi.advanceTimersByTimeAsync(10_000);

  expect(getFreeSlots()).toBe(4); // the app has dealt with the end
  expect(getStored()).toBeUndefined();
});
