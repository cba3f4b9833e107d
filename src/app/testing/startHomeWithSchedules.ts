import { join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import {
  createTeaTimer,
  createWakeupRoutine,
  teaTimerCommands,
  wakeupRoutineCommands,
} from '#/control/testing/schedules';
import { startTestHome } from '../../../simulated-home/testing/startTestHome';
import { type AppAtHome, startAppAtHome } from './startAppAtHome';

const MINUTE = 60_000;

/** The schedules that a lamp can store, each with the number of its slot on the lamp. */
const SLOTS = {
  /** Switches the lamp on after five minutes. */
  '5-minute timer': 5,
  routine: 210,
  /** A routine that another phone has deleted from the cloud, but not from the lamp. */
  'deleted routine': 250,
};
type Schedule = keyof typeof SLOTS;

/** How long the app waits before it removes deleted routines from lamps. In the real app, this is 15 seconds. */
const PAUSE_BEFORE_REMOVAL = 500;

/** Starts a home whose lamp stores schedules, and a phone that is logged in. Its app isn't open yet. */
export async function startHomeWithSchedules() {
  const home = await startTestHome();
  const lamp = home.device('Dining lamp');
  const startApp = () =>
    startAppAtHome(home, { folder: join(home.folder, 'phone'), times: { settling: PAUSE_BEFORE_REMOVAL } });

  let app: AppAtHome = await startApp(); // The phone stays logged in when this run has ended.
  await app.close();

  return {
    /** Replaces everything that the lamp has stored. The cloud gets the timer and the routine that isn't deleted. */
    async storeOnLamp(...schedules: Schedule[]): Promise<void> {
      const send = (message: object) => lamp.receive({ type: 'routine', ...message }, 'cloud');
      for (const { id } of lamp.slots) await send({ action: 'delete', id });
      for (const schedule of schedules) {
        const commands = schedule === '5-minute timer' ? teaTimerCommands(300) : wakeupRoutineCommands();
        await send({ action: 'put', id: SLOTS[schedule], commands });
      }
      const { settings } = home.cloud.storedAccount;
      const ids = [lamp.deviceId];
      const running = { duration: 5 * MINUTE, runningUntil: Date.now() + 5 * MINUTE, savedDevices: ids };
      settings.timers = [createTeaTimer(ids, { id: SLOTS['5-minute timer'], ...running })];
      settings.routines = [createWakeupRoutine(ids, { id: SLOTS.routine })];
    },
    /** Returns what the lamp has stored. Throws if that includes anything else than the schedules above. */
    schedulesOnLamp: (): Schedule[] =>
      lamp.slots.map(({ id }) => {
        const schedule = (Object.keys(SLOTS) as Schedule[]).find((name) => SLOTS[name] === id);
        if (!schedule) throw new Error(`The lamp has stored something in slot ${id}`);
        return schedule;
      }),

    /** Makes the cloud fail to return the home, with its routines. */
    takeCloudDown: () => home.cloud.faults.add({ what: 'GET /settings', status: 503 }),
    bringCloudBack: () => home.cloud.faults.clear(),

    /** Opens the app, and makes it look for deleted routines at once. Otherwise, it would do so after some seconds. */
    async openApp(): Promise<void> {
      app = await startApp();
      await app.untilRoute(lamp, 'local');
      app.checkRoutines();
    },
    /** Gives the app more than enough time to remove deleted routines from the lamp. */
    giveAppTimeForRemovals: () => sleep(4 * PAUSE_BEFORE_REMOVAL),

    switchLampOff: () => lamp.change({ status: 'off' }),
    isLampOn: () => lamp.state.status === 'on',
    /** Advances the lamp's clock. */
    letMinutesPass: (minutes: number) => home.clock.advance(minutes * MINUTE),

    /** Ends the troubles of the cloud, and closes the app. */
    async endTest(): Promise<void> {
      home.cloud.faults.clear();
      await app.close();
    },
    close: () => home.close(),
  };
}

export type HomeWithSchedules = Awaited<ReturnType<typeof startHomeWithSchedules>>;
