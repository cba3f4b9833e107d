import { join } from 'node:path';
import {
  createTeaTimer,
  createWakeupRoutine,
  teaTimerCommands,
  wakeupRoutineCommands,
} from '#/control/testing/schedules';
import { startTestHome } from '../../../simulated-home/testing/startTestHome';
import { startAppAtHome } from './startAppAtHome';

const WAKEUP_SLOT = 201;
const TEA_SLOT = 6;

/**
 * Starts an app that controls the "Bedside lamp". The lamp stores routines and timers, and runs them without the app. Its
 * slots are empty.
 */
export async function startBedsideLamp() {
  const home = await startTestHome();
  const lamp = home.device('Bedside lamp');
  const openApp = () => {
    const times = { settling: 0 }; // so that the app checks all changes, not only those older than 15 seconds
    return startAppAtHome(home, { folder: join(home.folder, 'phone'), times });
  };
  let app = await openApp();
  await app.untilRoute(lamp, 'local');

  return {
    async unplug(): Promise<void> {
      await lamp.unplug();
      await app.untilRoute(lamp, 'offline');
    },
    plugIn: () => lamp.plugIn(),
    /** Returns what the lamp has stored: "Wakeup", "Tea" or nothing. */
    getSchedules: () =>
      lamp.slots.map(({ id, commands }) => {
        if (id === TEA_SLOT && commands === teaTimerCommands()) return 'Tea';
        if (id === WAKEUP_SLOT && commands === wakeupRoutineCommands()) return 'Wakeup';
        throw new Error(`The lamp has stored "${commands}" in slot ${id}`);
      }),
    /** Makes it impossible to read and save the account's routines and timers. Devices still reach the cloud. */
    cloudFails: () => home.cloud.faults.add({ what: '* /settings', status: 503 }),

    /** Saves the routine "Wakeup" as the app's editor does. */
    userCreatesRoutine(): void {
      const routine = createWakeupRoutine([lamp.deviceId], { id: WAKEUP_SLOT });
      app.store.dispatch(app.routineActions.addRoutine(routine));
      app.routineCommands.addRoutineToAllDevices(routine, []); // it plays none of the user's effects
    },
    /** Creates and starts the timer "Tea". */
    async userStartsTimer(): Promise<void> {
      app.store.dispatch(app.timerActions.addTimer(createTeaTimer([lamp.deviceId], { id: TEA_SLOT })));
      await app.startTimer(app.store.getState().timers[TEA_SLOT]!);
    },
    async userDeletesTimer(): Promise<void> {
      await app.stopTimer(app.store.getState().timers[TEA_SLOT]!);
      app.store.dispatch(app.timerActions.deleteTimer(TEA_SLOT));
    },
    async restartApp(): Promise<void> {
      await app.close();
      app = await openApp();
    },
    async close(): Promise<void> {
      await app.close();
      await home.close();
    },
  };
}

export type BedsideLamp = Awaited<ReturnType<typeof startBedsideLamp>>;
