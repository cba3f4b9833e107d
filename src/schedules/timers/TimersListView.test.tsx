import { afterEach, beforeEach, describe, expect, it, type MockInstance, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { homeSync } from '#/communication/cloud/sync/sharedLists';
import { timerCommands } from '#/control/routines/timerCommands';
import { openTestControls } from '#/control/testing/openTestControls';
import { createTeaTimer } from '#/control/testing/schedules';
import { button, showScreens } from '#/control/testing/showScreens';
import { updateCloudTime } from '#/core/cloudTime';
import { createDeferred } from '#/core/testing/createDeferred';
import { type Timer, timerActions } from '#/devices/schedules/timersSlice';
import { TimersListView } from './TimersListView';

/*
 * A timer counts down on the devices themselves. The app only stores when it will end (`runningUntil`) and which devices
 * run it (`savedDevices`). It forgets the first at the end of the timer, and the second two seconds later.
 */

const MINUTE = 60_000;
const tea = createTeaTimer(['lamp', 'other lamp']); // takes five minutes

let home: ReturnType<typeof openTestControls>;
const getStored = () => home.store.getState().timers[tea.id];

beforeEach(async () => {
  vi.restoreAllMocks();
  setPhoneAhead(0);
  home = openTestControls();
  for (const lamp of ['lamp', 'other lamp']) home.addDevice(lamp, {});
  await showScreens(home, { Timers: TimersListView });
});

describe('when the user starts a timer', () => {
  beforeEach(async () => {
    store(tea);
    await expect.element(page.getByText('5 min.', { exact: true })).toBeVisible();
  });

  it('it shows the time left, and stores the devices that run it', async () => {
    vi.spyOn(timerCommands, 'addTimerToDevice').mockResolvedValue(['lamp', 'other lamp']);

    await userEvent.click(button('Start'));

    await expect.element(page.getByText(/4 min\., 5\d sec\./)).toBeVisible();
    await expect.element(button('Stop')).toBeEnabled();
    expect(getStored()?.savedDevices).toEqual(['lamp', 'other lamp']);
  });

  it('it doesn’t start if no device can be reached', async () => {
    const startedDevices: string[] = [];
    vi.spyOn(timerCommands, 'addTimerToDevice').mockResolvedValue(startedDevices);
    await userEvent.click(button('Start'));
    await expectNotStarted('Not reachable');
  });

  it('it doesn’t start if a device has no more space for it', async () => {
    vi.spyOn(timerCommands, 'addTimerToDevice').mockRejectedValue('No routine slots left');
    await userEvent.click(button('Start'));
    await expectNotStarted(/^Some of the devices in this timer/);
  });

  async function expectNotStarted(message: string | RegExp) {
    await expect.element(page.getByRole('alertdialog', { name: 'Saving Timer Failed' })).toBeVisible();
    await expect.element(page.getByText(message)).toBeVisible();
    await userEvent.click(button('OK'));
    await expect.element(button('Start')).toBeEnabled();
    expect(getStored()).toEqual(tea);
  }
});

describe('a running timer', () => {
  it('is stopped on all its devices, and remembers those out of reach', async () => {
    const deleteFromDevices = vi.spyOn(timerCommands, 'deleteTimerFromDevice').mockResolvedValue();
    const runningTea = {
      ...tea,
      runningUntil: Date.now() + MINUTE,
      savedDevices: ['lamp', 'other lamp'],
    };
    store(runningTea);
    home.setConnection('other lamp', { status: 'unreachable' });

    await userEvent.click(button('Stop'));

    await expect.poll(() => getStored()?.runningUntil).toBe(0);
    expect(deleteFromDevices).toHaveBeenCalledExactlyOnceWith(runningTea);
    expect(getStored()?.savedDevices).toEqual(['other lamp']); // it still has the timer
  });

  it('keeps the time that it has left if the user shortens its duration', async () => {
    const threeHours = { ...tea, duration: 180 * MINUTE, runningUntil: Date.now() + 180 * MINUTE };
    store(threeHours);
    await expect.element(page.getByText(/^179 min\./)).toBeVisible();

    store({ ...threeHours, name: 'Quick tea', duration: 5 * MINUTE });

    await expect.element(page.getByText('Quick tea')).toBeVisible();
    await expect.element(page.getByText(/^179 min\./)).toBeVisible();
  });

  it('goes on if it only seems to have ended, because the phone’s clock is fast', async () => {
    // The app waits for the cloud before it stores the end of a timer. Each response shows the cloud’s time.
    const response = createDeferred();
    vi.spyOn(homeSync, 'untilRead').mockReturnValue(response.promise);
    const seeminglyEnded = { ...tea, runningUntil: Date.now() - 1000 };
    store(seeminglyEnded);
    await expect.element(button('Start')).toBeVisible();
    await expect.element(page.getByText('5 min.', { exact: true })).toBeVisible(); // for the next start

    setPhoneAhead(2 * MINUTE); // so the timer has almost two minutes left
    response.resolve();

    await expect.element(button('Stop')).toBeVisible();
    await expect.element(page.getByText(/^1 min\., 5\d sec\.$/)).toBeVisible();
    expect(getStored()).toEqual(seeminglyEnded);
  });
});

describe('right after its end, a timer', () => {
  const ended = { ...tea, runningUntil: Date.now(), savedDevices: ['lamp'] };
  let freeSlots: MockInstance;

  beforeEach(async () => {
    freeSlots = vi.spyOn(timerCommands, 'updateDeviceSlot');
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
    store(ended);
    await expect.poll(() => getStored()?.runningUntil).toBe(0);
  });
  afterEach(() => void vi.useRealTimers());

  it('can be started again, and then keeps running', async () => {
    const startedAgain = { ...tea, runningUntil: Date.now() + MINUTE, savedDevices: ['lamp'] };
    store(startedAgain);

    await letDevicesBeForgotten();
    expect(getStored()).toEqual(startedAgain);
  });

  it('can be removed, and then stays removed', async () => {
    home.store.dispatch(timerActions.deleteTimer(tea.id));

    await letDevicesBeForgotten();
    expect(getStored()).toBeUndefined();
  });

  /** Skips the time until the app forgets which devices had the timer. It also frees their slots then. */
  async function letDevicesBeForgotten() {
    expect(freeSlots).not.toHaveBeenCalled();
    await vi.advanceTimersByTimeAsync(2000);
    expect(freeSlots).toHaveBeenCalledExactlyOnceWith(ended, 'delete');
  }
});

function store(timer: Timer) {
  home.store.dispatch(timerActions.updateTimer(timer));
}

/** Sets how far the phone's clock is ahead of the cloud's, in milliseconds, as a response of the cloud shows it. */
function setPhoneAhead(milliseconds: number) {
  updateCloudTime(new Date(Date.now() - milliseconds).toUTCString(), Date.now());
}
