import { join } from 'node:path';
import { afterAll, afterEach, beforeAll, beforeEach, describe, expect, it, vi } from 'vitest';
import { lampTask, wakeup } from '#/control/testing/schedules';
import { DIM_TO_HALF, SWITCH_ON, WEEKDAYS_AT_6_30 } from '#/devices/testing/deviceCommands';
import type { SimulatedDevice } from '../../simulated-home/devices/simulatedDevice';
import { startTestHome, type TestHome } from '../../simulated-home/testing/startTestHome';
import { type AppAtHome, startAppAtHome } from './testing/startAppAtHome';

let home: TestHome;
let app: AppAtHome;

const openApp = async () => {
  app = await startAppAtHome(home, { folder: join(home.folder, 'phone'), times: { settling: 500 } });
};

beforeAll(async () => {
  home = await startTestHome();
  await openApp();
});
afterEach(() => home.cloud.faults.clear());
afterAll(async () => {
  await app.close();
  await home.close();
});

/** Returns the numbers of the slots in which the lamp has stored routines and timers. */
const getUsedSlots = (lamp: SimulatedDevice) => lamp.slots.map(({ id }) => id);

it('a lamp gets a routine that was created while lamp and cloud were down', async () => {
  const lamp = home.device('Bedside lamp');
  const routine = wakeup([lamp.deviceId], { id: 201, hour: 6, minute: 30 });
  await app.untilRoute(lamp, 'local');
  home.cloud.faults.add({ what: '* /settings', status: 503 });
  await lamp.unplug();
  await app.untilRoute(lamp, 'offline');

  app.store.dispatch(app.routineActions.addRoutine(routine));
  app.routineCommands.addRoutineToAllDevices(routine, []);
  await lamp.plugIn();

  // At 6:30 from Monday to Friday, the lamp is switched on with half of its brightness.
  const commands = WEEKDAYS_AT_6_30 + SWITCH_ON + DIM_TO_HALF;
  await vi.waitFor(() => expect(lamp.slots).toMatchObject([{ id: 201, commands }]));
});

it('a timer that is stopped and deleted while its lamp is unplugged no longer switches the lamp', async () => {
  const lamp = home.device('Dining lamp');
  const timer = { id: 6, name: 'Eggs', duration: 300_000, tasks: [lampTask([lamp.deviceId])] };
  await app.untilRoute(lamp, 'local');
  app.store.dispatch(app.timerActions.addTimer(timer));
  await app.startTimer(timer);
  expect(getUsedSlots(lamp)).toContain(6);

  await lamp.unplug();
  await app.untilRoute(lamp, 'offline');
  await app.stopTimer(app.store.getState().timers[6]!);
  app.store.dispatch(app.timerActions.deleteTimer(6));
  await app.close();
  await openApp();
  await lamp.plugIn();

  await vi.waitFor(() => expect(getUsedSlots(lamp)).not.toContain(6));
});

describe('an app that starts while the cloud is down', () => {
  const TIMER = 5;
  const ROUTINE = 210;
  const DELETED_ROUTINE = 250;
  const TEA_TIME = 300_000;
  let lamp: SimulatedDevice;

  beforeEach(async () => {
    lamp = home.device('Dining lamp');
    await app.untilRoute(lamp, 'local');
    await app.close();
    await storeFromOtherPhone();
    home.cloud.faults.add({ what: 'GET /settings', status: 503 });
    await openApp();
    await app.untilRoute(lamp, 'local');
    await checkRoutines();
  });

  it('removes nothing from a lamp, because other phones may have stored it there', async () => {
    await new Promise((resolve) => setTimeout(resolve, 2000));

    expect(getUsedSlots(lamp)).toEqual([TIMER, ROUTINE, DELETED_ROUTINE]);
  });

  it('only removes a deleted routine from a lamp when the cloud is back', async () => {
    home.cloud.faults.clear();

    await vi.waitFor(() => expect(getUsedSlots(lamp)).toEqual([TIMER, ROUTINE]));
    lamp.change({ status: 'off' });
    home.clock.advance(TEA_TIME);
    expect(lamp.state.status, 'the timer has ended').toBe('on');
  });

  /** Stores a timer and a routine on the lamp and in the cloud, and a routine that is only left on the lamp. */
  async function storeFromOtherPhone(): Promise<void> {
    for (const id of getUsedSlots(lamp))
      await lamp.receive({ type: 'routine', action: 'delete', id }, 'cloud');
    const store = (id: number, commands: string) =>
      lamp.receive({ type: 'routine', action: 'put', id, commands }, 'cloud');
    await store(TIMER, `R ${TEA_TIME / 1000};s 1;`);
    await store(ROUTINE, 's 1;');
    await store(DELETED_ROUTINE, 's 1;');

    const { settings } = home.cloud.storedAccount;
    settings.routines = [wakeup([lamp.deviceId], { id: ROUTINE })];
    settings.timers = [
      {
        id: TIMER,
        name: 'Tea',
        duration: TEA_TIME,
        tasks: [lampTask([lamp.deviceId])],
        runningUntil: Date.now() + TEA_TIME,
        savedDevices: [lamp.deviceId],
      },
    ];
  }

  /** Compares the routines on the lamps with the shared list now, as the app does some seconds after its start. */
  async function checkRoutines(): Promise<void> {
    const routines = await import('#/control/routines/checkRoutines');
    const { accountToken } = app.store.getState().account;
    void routines.checkRoutines(
      (commands) => app.cloudService.sendBatchCommand(accountToken, commands),
      new AbortController().signal,
    );
  }
});
