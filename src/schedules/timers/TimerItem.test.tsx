import { beforeEach, describe, expect, it, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { homeSync } from '#/communication/cloud/sync/sharedLists';
import { timerCommands } from '#/control/routines/timerCommands';
import { openTestControls } from '#/control/testing/openTestControls';
import { lampTask } from '#/control/testing/schedules';
import { updateCloudTime } from '#/core/cloudTime';
import { type Timer, timerActions } from '#/devices/schedules/timersSlice';
import { createDeferred } from '#/devices/testing/createDeferred';
import { button } from '#/effects/testing/showScreens';
import { AlertProvider } from '#/ui/alerts/AlertProvider';
import { ScheduleRow } from '../ScheduleRow';
import { TimersListView } from './TimersListView';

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

describe('starting a timer', () => {
  beforeEach(async () => {
    storeTimer(tea);
    await expect.element(page.getByText('5 min.', { exact: true })).toBeVisible();
  });

  it('shows the time left, and stores the devices that run the timer', async () => {
    vi.spyOn(timerCommands, 'addTimerToDevice').mockResolvedValue(['lamp', 'lamp out of reach']);

    await userEvent.click(button('Start'));

    await expect.element(page.getByText(/4 min\., 5\d sec\./)).toBeVisible();
    await expect.element(button('Stop')).toBeEnabled();
    expect(stored()?.savedDevices).toEqual(['lamp', 'lamp out of reach']);
  });

  it('fails if no device can be reached', async () => {
    vi.spyOn(timerCommands, 'addTimerToDevice').mockResolvedValue([]);

    await userEvent.click(button('Start'));

    await expectFailedStart('Not reachable');
  });

  it('fails if a device has no more space for it', async () => {
    vi.spyOn(timerCommands, 'addTimerToDevice').mockRejectedValue('No routine slots left');

    await userEvent.click(button('Start'));

    await expectFailedStart(/^Some of the devices in this timer/);
  });

  async function expectFailedStart(message: string | RegExp) {
    await expect.element(page.getByRole('alertdialog', { name: 'Saving Timer Failed' })).toBeVisible();
    await expect.element(page.getByText(message)).toBeVisible();
    await userEvent.click(button('OK'));
    await expect.element(button('Start')).toBeEnabled();
    expect(stored()).toEqual(tea);
  }
});

describe('a running timer', () => {
  it('is stopped on all its devices, and remembers those out of reach', async () => {
    const deleteFromDevices = vi.spyOn(timerCommands, 'deleteTimerFromDevice').mockResolvedValue();
    const running = {
      ...tea,
      runningUntil: Date.now() + MINUTE,
      savedDevices: ['lamp', 'lamp out of reach'],
    };
    storeTimer(running);

    await userEvent.click(button('Stop'));

    await expect.poll(() => stored()?.runningUntil).toBe(0);
    expect(deleteFromDevices).toHaveBeenCalledExactlyOnceWith(running);
    expect(stored()?.savedDevices).toEqual(['lamp out of reach']);
  });

  it('renders only its time again each second', async () => {
    storeTimer({ ...tea, runningUntil: Date.now() + 1.8 * MINUTE });
    storeTimer({ ...tea, id: 2 });
    const timeLeft = page.getByText(/^1 min\., \d+ sec\.$/);
    await expect.element(timeLeft).toBeVisible();
    const nextSecond = async () => {
      const before = timeLeft.element().textContent;
      await expect.poll(() => timeLeft.element().textContent).not.toBe(before);
    };
    // The list may still be rendering its rows for the first time.
    await nextSecond();
    expect(ScheduleRow).toHaveBeenCalled();
    vi.mocked(ScheduleRow).mockClear();

    await nextSecond();

    expect(ScheduleRow).not.toHaveBeenCalled();
  });

  it('still shows the time that its lamp has left if its duration becomes shorter', async () => {
    storeTimer({ ...tea, duration: 5 * MINUTE, runningUntil: Date.now() + 180 * MINUTE });

    await expect.element(page.getByText(/^179 min\./)).toBeVisible();
  });
});

describe('a timer that has ended', () => {
  it('continues if the cloud then shows that this phone’s clock is fast', async () => {
    const response = createDeferred();
    vi.spyOn(homeSync, 'untilRead').mockReturnValue(response.promise);
    storeTimer({ ...tea, runningUntil: Date.now() - 1000 });
    await expect.element(button('Start')).toBeVisible();
    await expect.element(page.getByText('5 min.', { exact: true })).toBeVisible();

    setCloudClock({ ahead: -2 * MINUTE });
    response.resolve();

    await expect.element(button('Stop')).toBeVisible();
    await expect.element(page.getByText(/^1 min\., 5\d sec\.$/)).toBeVisible();
    expect(stored()?.runningUntil).toBeGreaterThan(0);
  });

  it('keeps running if it is started again immediately', async () => {
    const lastStepOfEnd = vi.spyOn(timerCommands, 'updateDeviceSlot').mockReturnValue();
    storeTimer({ ...tea, runningUntil: Date.now() + 300, savedDevices: ['lamp'] });
    await expect.poll(() => stored()?.runningUntil).toBe(0);

    const startedAgain = { ...tea, runningUntil: Date.now() + MINUTE, savedDevices: ['lamp'] };
    storeTimer(startedAgain);

    await expect.poll(() => lastStepOfEnd.mock.calls.length).toBe(1);
    expect(stored()).toEqual(startedAgain);
  });

  it('stays removed if it is removed immediately', async () => {
    const lastStepOfEnd = vi.spyOn(timerCommands, 'updateDeviceSlot').mockReturnValue();
    storeTimer({ ...tea, runningUntil: Date.now() - 1 });
    await expect.poll(() => stored()?.runningUntil).toBe(0);

    home.store.dispatch(timerActions.deleteTimer(tea.id));

    await expect.poll(() => lastStepOfEnd.mock.calls.length).toBe(1);
    expect(stored()).toBeUndefined();
  });
});

/** Sets how far the cloud's clock is ahead of the phone's, in milliseconds. */
function setCloudClock({ ahead }: { ahead: number }) {
  updateCloudTime(new Date(Date.now() + ahead).toUTCString(), Date.now());
}

function storeTimer(timer: Timer) {
  home.store.dispatch(timerActions.updateTimer(timer));
}

function stored() {
  return home.store.getState().timers[tea.id];
}
