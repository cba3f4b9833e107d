import { beforeEach, describe, expect, it, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { homeSync } from '#/communication/cloud/sync/sharedLists';
import { timerCommands } from '#/control/routines/timerCommands';
import { openTestControls } from '#/control/testing/openTestControls';
import { lampTask } from '#/control/testing/schedules';
import { updateCloudTime } from '#/core/cloudTime';
import { createDeferred } from '#/core/testing/createDeferred';
import { type Timer, timerActions } from '#/devices/schedules/timersSlice';
import { button } from '#/effects/testing/showScreens';
import { AlertProvider } from '#/ui/alerts/AlertProvider';
import { ScheduleRow } from '../ScheduleRow';
import { TimersListView } from './TimersListView';

/*
 * A timer counts down on the devices themselves. The app only stores when it will end (`runningUntil`) and which
 * devices run it (`savedDevices`).
 */

/** Counts how often rows render. */
vi.mock('../ScheduleRow', async (load) => {
  const { ScheduleRow } = await load<typeof import('../ScheduleRow')>();
  return { ScheduleRow: vi.fn(ScheduleRow) };
});

const MINUTE = 60_000;
const tea: Timer = {
  id: 1,
  name: 'Tea',
  duration: 5 * MINUTE,
  tasks: [lampTask(['lamp', 'lamp out of reach'])],
};

let home: ReturnType<typeof openTestControls>;

beforeEach(() => {
  vi.restoreAllMocks();
  setCloudClock({ ahead: 0 });
  home = openTestControls();
  home.addDevice('lamp', {}, { onboardingComplete: true });
  home.show(
    <AlertProvider>
      <TimersListView />
    </AlertProvider>,
  );
});

describe('when the user starts a timer', () => {
  beforeEach(async () => {
    storeTimer(tea);
    await expect.element(page.getByText('5 min.', { exact: true })).toBeVisible();
  });

  it('it shows the time left, and stores the devices that run it', async () => {
    vi.spyOn(timerCommands, 'addTimerToDevice').mockResolvedValue(['lamp', 'lamp out of reach']);

    await userEvent.click(button('Start'));

    await expect.element(page.getByText(/4 min\., 5\d sec\./)).toBeVisible();
    await expect.element(button('Stop')).toBeEnabled();
    expect(storedTimer()?.savedDevices).toEqual(['lamp', 'lamp out of reach']);
  });

  it('it doesn’t start if no device can be reached', async () => {
    vi.spyOn(timerCommands, 'addTimerToDevice').mockResolvedValue([]);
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
    expect(storedTimer()).toEqual(tea);
  }
});

describe('a running timer', () => {
  it('is stopped on all its devices, and remembers those out of reach', async () => {
    const deleteFromDevices = vi.spyOn(timerCommands, 'deleteTimerFromDevice').mockResolvedValue();
    const runningTea = {
      ...tea,
      runningUntil: Date.now() + MINUTE,
      savedDevices: ['lamp', 'lamp out of reach'],
    };
    storeTimer(runningTea);

    await userEvent.click(button('Stop'));

    await expect.poll(() => storedTimer()?.runningUntil).toBe(0);
    expect(deleteFromDevices).toHaveBeenCalledExactlyOnceWith(runningTea);
    expect(storedTimer()?.savedDevices).toEqual(['lamp out of reach']); // it still has the timer
  });

  it('renders only its time again each second, and no row of the list', async () => {
    storeTimer({ ...tea, runningUntil: Date.now() + 1.8 * MINUTE });
    const idleTimer = { ...tea, id: 2 };
    storeTimer(idleTimer);
    await expect.poll(() => vi.mocked(ScheduleRow).mock.calls.length).toBeGreaterThanOrEqual(2);

    // In the first seconds, a busy phone may still be drawing the list.
    await expect.poll(countRowsRenderedInASecond).toBe(0);
  });

  it('keeps the time that it has left if the user shortens its duration', async () => {
    const threeHours = { ...tea, duration: 180 * MINUTE, runningUntil: Date.now() + 180 * MINUTE };
    storeTimer(threeHours);
    await expect.element(page.getByText(/^179 min\./)).toBeVisible();

    storeTimer({ ...threeHours, name: 'Quick tea', duration: 5 * MINUTE });

    await expect.element(page.getByText('Quick tea')).toBeVisible();
    await expect.element(page.getByText(/^179 min\./)).toBeVisible();
  });

  async function countRowsRenderedInASecond() {
    const timeLeft = page.getByText(/^1 min\., \d+ sec\.$/);
    await expect.element(timeLeft).toBeVisible();
    const before = timeLeft.element().textContent;
    vi.mocked(ScheduleRow).mockClear();
    await expect.poll(() => timeLeft.element().textContent).not.toBe(before);
    return vi.mocked(ScheduleRow).mock.calls.length;
  }
});

describe('a timer whose time is up', () => {
  it('continues if the cloud’s response shows that this phone’s clock is fast', async () => {
    // Before a timer ends, the app reads it again from the cloud.
    const response = createDeferred();
    vi.spyOn(homeSync, 'untilRead').mockReturnValue(response.promise);
    storeTimer({ ...tea, runningUntil: Date.now() - 1000 });
    await expect.element(button('Start')).toBeVisible();
    await expect.element(page.getByText('5 min.', { exact: true })).toBeVisible();

    setCloudClock({ ahead: -2 * MINUTE }); // so the timer still has almost two minutes
    response.resolve();

    await expect.element(button('Stop')).toBeVisible();
    await expect.element(page.getByText(/^1 min\., 5\d sec\.$/)).toBeVisible();
    expect(storedTimer()?.runningUntil).toBeGreaterThan(0);
  });

  it('keeps running if it is started again immediately', async () => {
    const untilCleanedUp = watchCleanUp();
    storeTimer({ ...tea, runningUntil: Date.now() + 300, savedDevices: ['lamp'] });
    await expect.poll(() => storedTimer()?.runningUntil).toBe(0);

    const startedAgain = { ...tea, runningUntil: Date.now() + MINUTE, savedDevices: ['lamp'] };
    storeTimer(startedAgain);

    await untilCleanedUp();
    expect(storedTimer()).toEqual(startedAgain);
  });

  it('stays removed if it is removed immediately', async () => {
    const untilCleanedUp = watchCleanUp();
    storeTimer({ ...tea, runningUntil: Date.now() - 1 });
    await expect.poll(() => storedTimer()?.runningUntil).toBe(0);

    home.store.dispatch(timerActions.deleteTimer(tea.id));

    await untilCleanedUp();
    expect(storedTimer()).toBeUndefined();
  });

  /**
   * Some seconds after the end of a timer, the app forgets which devices had it. Returns a function that waits for
   * that: the last step frees the timer's slot on the devices.
   */
  function watchCleanUp() {
    const freeSlots = vi.spyOn(timerCommands, 'updateDeviceSlot').mockReturnValue();
    return () => expect.poll(() => freeSlots.mock.calls.length).toBe(1);
  }
});

/** Sets how far the cloud's clock is ahead of the phone's, in milliseconds. */
function setCloudClock({ ahead }: { ahead: number }) {
  updateCloudTime(new Date(Date.now() + ahead).toUTCString(), Date.now());
}

function storeTimer(timer: Timer) {
  home.store.dispatch(timerActions.updateTimer(timer));
}

function storedTimer() {
  return home.store.getState().timers[tea.id];
}
