import { beforeEach, describe, expect, it, vi } from 'vitest';
import { lampTask } from '#/control/testing/schedules';
import type { Timer } from '#/devices/schedules/timersSlice';
import { openTimerHome } from './testing/openTimerHome';

const MINUTE = 60_000;
const tea: Timer = { id: 1, name: 'Tea', duration: 5 * MINUTE, tasks: [lampTask(['lamp'])] };
const eggs: Timer = { ...tea, id: 2, name: 'Eggs' };

/** The timer while it is counting down on its lamp. */
const runningTea: Timer = { ...tea, runningUntil: Date.now() + 5 * MINUTE, savedDevices: ['lamp'] };

beforeEach(() => void vi.restoreAllMocks());

it('renaming a timer doesn’t stop it if another phone has just started it', async () => {
  const home = await openTimerHome(tea);
  home.openForm(tea);
  await home.renameTo('Coffee');

  home.otherPhoneSaves(runningTea);
  await home.saveForm();

  expect(home.getStored(tea)).toEqual({ ...runningTea, name: 'Coffee' });
});

describe('when the user removes a running timer,', () => {
  it('the app keeps it until its lamp has deleted it', async () => {
    const home = await openTimerHome(runningTea);
    home.openForm(runningTea);
    await home.removeTimer();
    expect(home.getStored(tea)).toEqual(runningTea);

    home.lampConfirmsDeletion();
    await expect.poll(() => home.getStored(tea)).toBeUndefined();
  });

  it('a form that the user opens in the meantime stays open', async () => {
    const home = await openTimerHome(runningTea, eggs);
    home.openForm(runningTea);
    await home.removeTimer();
    await home.leaveForm();
    home.openForm(eggs);

    home.lampConfirmsDeletion();
    await home.skipMinute();

    expect(home.getStored(tea)).toBeUndefined();
    expect(home.getOpenForm()).toBe('Eggs');
  });
});
