import { onTestFinished, vi } from 'vitest';
import { openTestHome } from '../../testing/openTestHome';
import { RoutineQueueWorker } from '../RoutineQueueWorker';
import { forgetUserChanges } from '../slotQueue';

/**
 * Opens a home for tests of routines and timers. The app's worker, which sends queued routines to devices, is running.
 *
 * The app runs on one phone, and the test does what other phones would do. There are two ways in which this phone learns
 * of their changes. Both contain whole lists, so a routine that is missing was removed:
 *
 *     // The other phone reports its change directly.
 *     applyReceivedSettings({ routines: [{ ...routine, hour: 9 }] });
 *
 *     // The other phone has saved its change, and this phone reads it from the cloud.
 *     home.replaceSettingsInCloud({ routines: [{ ...routine, hour: 9 }] });
 *     await homeSync.run();
 *
 * What is received replaces this phone's version. Only a change made in `changeWithoutSaving` is kept, unless the time in
 * `configuration.times` shows that the other phone's change was later.
 *
 * Phones also send their changes to the lamps themselves. `lamp.fillSlot` and `lamp.clearSlot` do this for the others.
 */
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
