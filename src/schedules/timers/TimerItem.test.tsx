import { beforeEach, describe, expect, it, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { timerCommands } from '#/control/routines/timerCommands';
import { lampTask } from '#/control/testing/schedules';
import type { Timer } from '#/devices/schedules/timersSlice';
import { button } from '#/effects/testing/showScreens';
import { showTimers } from './testing/showTimers';

/*
 * A timer counts down on the devices themselves. The app only stores when it will end (`runningUntil`) and which
 * devices run it (`savedDevices`).
 */

const MINUTE = 60_000;
const tea: Timer = {
  id: 1,
  name: 'Tea',
  duration: 5 * MINUTE,
  tasks: [lampTask(['lamp', 'other lamp'])],
};

let home: ReturnType<typeof showTimers>;

beforeEach(() => {
  vi.restoreAllMocks();
  home = showTimers();
});

describe('when the user starts a timer', () => {
  beforeEach(async () => {
    home.store(tea);
    await expect.element(page.getByText('5 min.', { exact: true })).toBeVisible();
  });

  it('it shows the time left, and stores the devices that run it', async () => {
    const startedDevices = ['lamp', 'other lamp'];
    vi.spyOn(timerCommands, 'addTimerToDevice').mockResolvedValue(startedDevices);

    await userEvent.click(button('Start'));

    await expect.element(page.getByText(/4 min\., 5\d sec\./)).toBeVisible();
    await expect.element(button('Stop')).toBeEnabled();
    expect(home.getStored(tea)?.savedDevices).toEqual(['lamp', 'other lamp']);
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
    expect(home.getStored(tea)).toEqual(tea);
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
    home.store(runningTea);
    home.loseConnectionTo('other lamp');

    await userEvent.click(button('Stop'));

    await expect.poll(() => home.getStored(tea)?.runningUntil).toBe(0);
    expect(deleteFromDevices).toHaveBeenCalledExactlyOnceWith(runningTea);
    expect(home.getStored(tea)?.savedDevices).toEqual(['other lamp']); // it still has the timer
  });

  it('keeps the time that it has left if the user shortens its duration', async () => {
    const threeHours = { ...tea, duration: 180 * MINUTE, runningUntil: Date.now() + 180 * MINUTE };
    home.store(threeHours);
    await expect.element(page.getByText(/^179 min\./)).toBeVisible();

    home.store({ ...threeHours, name: 'Quick tea', duration: 5 * MINUTE });

    await expect.element(page.getByText('Quick tea')).toBeVisible();
    await expect.element(page.getByText(/^179 min\./)).toBeVisible();
  });
});
