import { afterEach, beforeEach, describe, expect, it, type MockInstance, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { homeSync } from '#/communication/cloud/sync/sharedLists';
import { timerCommands } from '#/control/routines/timerCommands';
import { openTestControls } from '#/control/testing/openTestControls';
import { createTeaTimer } from '#/control/testing/schedules';
import { EmptyScreen, getOpenScreen, getOpenScreenParams, showScreens } from '#/control/testing/showScreens';
import { ModalRoute } from '#/core/navigation/routes';
import { createDeferred } from '#/core/testing/createDeferred';
import { type Timer, timerActions } from '#/devices/schedules/timersSlice';
import { button } from '#/ui/testing/button';
import { TimersListView } from './TimersListView';
import { NOON, receiveCloudTime, stopClocksAtNoon } from './testing/clocks';

/*
 * A timer counts down on the devices themselves. The app only stores when it will end (`runningUntil`) and which devices
 * run it (`savedDevices`). It forgets the first at the end of the timer, and the second two seconds later.
 */

const MINUTE = 60_000;
const tea = createTeaTimer(['lamp', 'other lamp']); // takes five minutes

let home: ReturnType<typeof openTestControls>;
const getStored = () => home.store.getState().timers[tea.id];

beforeEach(async () => {
  home = openTestControls();
  stopClocksAtNoon();
  for (const lamp of ['lamp', 'other lamp']) home.addDevice(lamp, {});
  await showScreens(home, { Timers: TimersListView, [ModalRoute.EDIT_TIMER]: EmptyScreen });
});
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

it('a press on a timer opens its form', async () => {
  store({ ...tea, id: 6, name: 'Eggs' });
  store(tea);

  await userEvent.click(button('Tea'));

  await expect.poll(getOpenScreen).toBe(ModalRoute.EDIT_TIMER);
  expect(getOpenScreenParams()).toMatchObject({ timerId: tea.id });
});

describe('when the user starts a timer', () => {
  beforeEach(async () => {
    store(tea);
    await expect.element(page.getByText('5 min.', { exact: true })).toBeVisible();
  });

  it('it shows the time left, and stores the devices that run it', async () => {
    vi.spyOn(timerCommands, 'addTimerToDevice').mockResolvedValue(['lamp', 'other lamp']);

    await userEvent.click(button('Start'));
    await expect.element(button('Stop')).toBeEnabled();
    vi.setSystemTime(NOON + MINUTE);

    await expect.element(page.getByText('4 min.')).toBeVisible();
    expect(getStored()).toEqual({
      ...tea,
      runningUntil: NOON + 5 * MINUTE,
      savedDevices: ['lamp', 'other lamp'],
    });
  });

  it.each([
    ['no device can be reached', { start: async () => [], message: 'Not reachable' }],
    [
      'a device has no more space for it',
      {
        start: () => Promise.reject('No routine slots left'),
        message: /^Some of the devices in this timer/,
      },
    ],
  ])('it doesn’t start if %s', async (_, { start, message }) => {
    vi.spyOn(timerCommands, 'addTimerToDevice').mockImplementation(start);

    await userEvent.click(button('Start'));

    await expect.element(page.getByRole('alertdialog', { name: 'Saving Timer Failed' })).toBeVisible();
    await expect.element(page.getByText(message)).toBeVisible();
    await userEvent.click(button('OK'));
    await expect.element(button('Start')).toBeEnabled();
    expect(getStored()).toEqual(tea);
  });
});

describe('a running timer', () => {
  it('is stopped on all its devices, and remembers those out of reach', async () => {
    const deleteFromDevices = vi.spyOn(timerCommands, 'deleteTimerFromDevice').mockResolvedValue();
    const runningTea = { ...tea, runningUntil: NOON + MINUTE, savedDevices: ['lamp', 'other lamp'] };
    store(runningTea);
    home.setConnection('other lamp', { status: 'unreachable' });

    await userEvent.click(button('Stop'));

    await expect.poll(() => getStored()?.runningUntil).toBe(0);
    expect(deleteFromDevices).toHaveBeenCalledExactlyOnceWith(runningTea);
    expect(getStored()?.savedDevices).toEqual(['other lamp']); // it still has the timer
  });

  it('keeps the time that it has left if the user shortens its duration', async () => {
    const threeHours = { ...tea, duration: 180 * MINUTE, runningUntil: NOON + 180 * MINUTE };
    store(threeHours);
    await expect.element(page.getByText('180 min.')).toBeVisible();

    store({ ...threeHours, name: 'Quick tea', duration: 5 * MINUTE });

    await expect.element(page.getByText('Quick tea')).toBeVisible();
    await expect.element(page.getByText('180 min.')).toBeVisible();
  });

  it('goes on if it only seems to have ended, because the phone’s clock is fast', async () => {
    // The app waits for the cloud before it stores the end of a timer. Each response shows the cloud’s time.
    const response = createDeferred();
    vi.spyOn(homeSync, 'untilRead').mockReturnValue(response.promise);
    const seeminglyEnded = { ...tea, runningUntil: NOON };
    store(seeminglyEnded);
    await expect.element(button('Start')).toBeVisible();
    await expect.element(page.getByText('5 min.', { exact: true })).toBeVisible(); // for the next start

    receiveCloudTime(NOON - 2 * MINUTE);
    response.resolve();

    await expect.element(button('Stop')).toBeVisible();
    await expect.element(page.getByText('1 min., 59 sec.')).toBeVisible(); // the cloud's time has whole seconds
    expect(getStored()).toEqual(seeminglyEnded);
  });
});

describe('right after its end, a timer', () => {
  const ended = { ...tea, runningUntil: NOON, savedDevices: ['lamp'] };
  /** By then, the app has deleted the timer from its devices. */
  const LATER = 10_000;
  let updateSlots: MockInstance;

  beforeEach(async () => {
    updateSlots = vi.spyOn(timerCommands, 'updateDeviceSlot');
    vi.useFakeTimers({ toFake: ['Date', 'setTimeout', 'clearTimeout'] }); // the tests skip some seconds
    store(ended);
    await expect.poll(() => getStored()?.runningUntil).toBe(0);
  });

  it('still has its slots on devices for two seconds', async () => {
    await vi.advanceTimersByTimeAsync(1500);
    expect(updateSlots).not.toHaveBeenCalled();

    await vi.advanceTimersByTimeAsync(500);
    expect(updateSlots).toHaveBeenCalledExactlyOnceWith(ended, 'delete');
  });

  it('can be started again, and then keeps running', async () => {
    const startedAgain = { ...tea, runningUntil: NOON + MINUTE, savedDevices: ['lamp'] };
    store(startedAgain);

    await vi.advanceTimersByTimeAsync(LATER);
    expect(updateSlots).toHaveBeenCalledExactlyOnceWith(ended, 'delete'); // the app has dealt with the first end
    expect(getStored()).toEqual(startedAgain);
  });

  it('can be removed, and then stays removed', async () => {
    home.store.dispatch(timerActions.deleteTimer(tea.id));

    await vi.advanceTimersByTimeAsync(LATER);
    expect(updateSlots).toHaveBeenCalledExactlyOnceWith(ended, 'delete'); // the app has dealt with the end
    expect(getStored()).toBeUndefined();
  });
});

function store(timer: Timer) {
  home.store.dispatch(timerActions.updateTimer(timer));
}
