import { beforeEach, expect, it, vi } from 'vitest';
import { page } from 'vitest/browser';
import { lampTask } from '#/control/testing/schedules';
import type { Timer } from '#/devices/schedules/timersSlice';
import { button } from '#/effects/testing/showScreens';
import { showTimers } from './testing/showTimers';

// The app stores when a timer ends (`runningUntil`), and which devices run it (`savedDevices`). It forgets the first at the
// end of the timer, and the second some seconds later.

const MINUTE = 60_000;
const tea: Timer = { id: 1, name: 'Tea', duration: 5 * MINUTE, tasks: [lampTask(['lamp'])] };

let home: ReturnType<typeof showTimers>;

beforeEach(() => {
  vi.restoreAllMocks();
  home = showTimers();
});

it('a timer that seems to have ended goes on if the cloud shows that the phone’s clock is fast', async () => {
  const cloud = home.delayCloud();
  const seeminglyEnded = { ...tea, runningUntil: Date.now() - 1000 };
  home.store(seeminglyEnded);
  await expect.element(button('Start')).toBeVisible();
  await expect.element(page.getByText('5 min.', { exact: true })).toBeVisible(); // for the next start

  cloud.respond({ phoneIsAheadBy: 2 * MINUTE }); // so the timer has almost two minutes left

  await expect.element(button('Stop')).toBeVisible();
  await expect.element(page.getByText(/^1 min\., 5\d sec\.$/)).toBeVisible();
  expect(home.getStored(tea)).toEqual(seeminglyEnded);
});

it('a timer that the user starts again right after its end keeps running', async () => {
  home.store({ ...tea, runningUntil: Date.now() + 300, savedDevices: ['lamp'] });
  await home.untilEnded(tea);

  const startedAgain = { ...tea, runningUntil: Date.now() + MINUTE, savedDevices: ['lamp'] };
  home.store(startedAgain);

  await home.untilDevicesForgotten();
  expect(home.getStored(tea)).toEqual(startedAgain);
});

it('a timer that the user removes right after its end stays removed', async () => {
  home.store({ ...tea, runningUntil: Date.now() + 300, savedDevices: ['lamp'] });
  await home.untilEnded(tea);

  home.remove(tea);

  await home.untilDevicesForgotten();
  expect(home.getStored(tea)).toBeUndefined();
});
