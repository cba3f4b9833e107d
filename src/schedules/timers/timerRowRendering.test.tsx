import { expect, it, onTestFinished, vi } from 'vitest';
import { page } from 'vitest/browser';
import { openTestControls } from '#/control/testing/openTestControls';
import { createTeaTimer } from '#/control/testing/schedules';
import { timerActions } from '#/devices/schedules/timersSlice';
import { redraw } from '#/platform/testing/drawPage';
import { ScheduleRow } from '../ScheduleRow';
import { TimersListView } from './TimersListView';

vi.mock('../ScheduleRow', { spy: true }); // to count how often rows render

it('no row in the list of timers renders again when the time left changes', async () => {
  const NOON = Date.parse('2026-06-01T12:00Z');
  vi.setSystemTime(NOON);
  onTestFinished(() => void vi.useRealTimers());
  const home = openTestControls();
  home.store.dispatch(timerActions.addTimer(createTeaTimer(['lamp'])));
  home.store.dispatch(
    timerActions.addTimer(createTeaTimer(['lamp'], { id: 6, runningUntil: NOON + 90_000 })),
  );
  home.show(<TimersListView />);
  await expect.element(page.getByText('1 min., 30 sec.')).toBeVisible();
  redraw(); // completes everything that React still has to render
  expect(ScheduleRow).toHaveBeenCalled();
  vi.mocked(ScheduleRow).mockClear();

  vi.setSystemTime(NOON + 1000);
  await expect.element(page.getByText('1 min., 29 sec.')).toBeVisible();

  expect(ScheduleRow).not.toHaveBeenCalled();
});
