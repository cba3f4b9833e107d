import { expect, it, vi } from 'vitest';
import { page } from 'vitest/browser';
import { openTestControls } from '#/control/testing/openTestControls';
import { createTeaTimer } from '#/control/testing/schedules';
import { showScreens } from '#/control/testing/showScreens';
import { timerActions } from '#/devices/schedules/timersSlice';
import { ScheduleRow } from '../ScheduleRow';
import { TimersListView } from './TimersListView';

// The list of timers has a row for each timer. The row of a running timer shows the time left, which changes each second.

/** Counts how often rows render. */
vi.mock('../ScheduleRow', async (load) => {
  const { ScheduleRow } = await load<typeof import('../ScheduleRow')>();
  return { ScheduleRow: vi.fn(ScheduleRow) };
});

it('no row renders again when the time left changes', async () => {
  const MINUTE = 60_000;
  const idleTimer = createTeaTimer(['lamp']);
  const inAlmostTwoMinutes = Date.now() + 1.8 * MINUTE; // so "1 min." stays, and only the seconds change
  const runningTimer = { ...idleTimer, id: 6, name: 'Running', runningUntil: inAlmostTwoMinutes };

  const home = openTestControls();
  home.store.dispatch(timerActions.updateTimer(idleTimer));
  home.store.dispatch(timerActions.updateTimer(runningTimer));
  await showScreens(home, { Timers: TimersListView });
  await expect.poll(() => vi.mocked(ScheduleRow).mock.calls.length).toBeGreaterThanOrEqual(2);

  // In the first seconds, a busy phone may still be drawing the list.
  await expect.poll(listRowsRenderedUntilTimeChanges).toEqual([]);
});

/** Waits until the time left has changed, and returns the names of the timers whose rows have rendered since. */
async function listRowsRenderedUntilTimeChanges() {
  const timeLeft = page.getByText(/^1 min\., \d+ sec\.$/);
  await expect.element(timeLeft).toBeVisible();
  const before = timeLeft.element().textContent;
  vi.mocked(ScheduleRow).mockClear();
  await expect.poll(() => timeLeft.element().textContent).not.toBe(before);
  return vi.mocked(ScheduleRow).mock.calls.map(([{ name }]) => name);
}
