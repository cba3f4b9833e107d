import { expect, it, onTestFinished, vi } from 'vitest';
import { page } from 'vitest/browser';
import { openTestControls } from '#/control/testing/openTestControls';
import { createTeaTimer } from '#/control/testing/schedules';
import { showScreens } from '#/control/testing/showScreens';
import { timerActions } from '#/devices/schedules/timersSlice';
import { redraw } from '#/platform/testing/drawPage';
import { ScheduleRow } from '../ScheduleRow';
import { TimersListView } from './TimersListView';
import { NOON, stopClocksAtNoon } from './testing/clocks';

// The list of timers has a row for each timer. The row of a running timer shows the time left, which changes each second.

vi.mock('../ScheduleRow', { spy: true }); // to count how often rows render

it('no row renders again when the time left changes', async () => {
  const home = openTestControls();
  stopClocksAtNoon();
  onTestFinished(() => void vi.useRealTimers());
  const idleTimer = createTeaTimer(['lamp']);
  const runningTimer = { ...idleTimer, id: 6, name: 'Running', runningUntil: NOON + 90_000 };
  home.store.dispatch(timerActions.updateTimer(idleTimer));
  home.store.dispatch(timerActions.updateTimer(runningTimer));
  await showScreens(home, { Timers: TimersListView });
  await expect.element(page.getByText('1 min., 30 sec.')).toBeVisible();
  redraw(); // completes everything that React still has to render
  expect(ScheduleRow).toHaveBeenCalled();
  vi.mocked(ScheduleRow).mockClear();

  vi.setSystemTime(NOON + 1000);
  await expect.element(page.getByText('1 min., 29 sec.')).toBeVisible();

  expect(ScheduleRow).not.toHaveBeenCalled();
});
