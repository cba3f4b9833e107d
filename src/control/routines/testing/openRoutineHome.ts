import { onTestFinished, vi } from 'vitest';
import { openTestHome } from '../../testing/openTestHome';
import { RoutineQueueWorker } from '../RoutineQueueWorker';
import { forgetUserChanges } from '../slotQueue';

/** Opens a home for tests of routines and timers. The app's worker, which sends queued routines to devices, is running. */
export function openRoutineHome() {
  const home = openTestHome();
  let worker = new RoutineQueueWorker();
  onTestFinished(() => worker.stop());
  return {
    ...home,
    /** Restarts the worker. Like the whole app after a restart, it only knows what the app has stored. */
    restartRoutineWorker(): void {
      worker.stop();
      forgetUserChanges();
      worker = new RoutineQueueWorker();
    },
    /** Gives the worker enough time to update all devices, unless one fails. */
    untilUpdated: () => vi.advanceTimersByTimeAsync(5000),
  };
}

export type RoutineHome = ReturnType<typeof openRoutineHome>;
