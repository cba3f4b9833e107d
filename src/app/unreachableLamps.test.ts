import { join } from 'node:path';
import { afterAll, afterEach, beforeAll, beforeEach, describe, expect, it, vi } from 'vitest';
import { createTeaTimer, createWakeupRoutine } from '#/control/testing/schedules';
import type { Routine } from '#/devices/schedules/routinesSlice';
import { DIM_TO_HALF, SWITCH_ON, WEEKDAYS_AT_6_30 } from '#/devices/testing/deviceCommands';
import type { SimulatedDevice } from '../../simulated-home/devices/simulatedDevice';
import { startTestHome, type TestHome } from '../../simulated-home/testing/startTestHome';
import { type AppAtHome, startAppAtHome } from './testing/startAppAtHome';
import { storeSchedules } from './testing/storeSchedules';

/*
 * Lamps store routines and timers in numbered slots, and run them themselves. If a lamp or the cloud can't be reached,
 * the app has to update the slots later.
 */

let home: TestHome;
let app: AppAtHome;

/** How long the app waits before it removes deleted routines from lamps. In the real app, this is 15 seconds. */
const PAUSE_BEFORE_REMOVAL = 500;

const openApp = async () => {
  const times = { settling: PAUSE_BEFORE_REMOVAL };
  app = await startAppAtHome(home, { folder: join(home.folder, 'phone'), times });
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

const getUsedSlots = (lamp: SimulatedDevice) => lamp.slots.map(({ id }) => id);

it('a lamp gets a routine that was created while lamp and cloud were down', async () => {
  const lamp = home.device('Bedside lamp');
  await app.untilRoute(lamp, 'local');
  home.cloud.faults.add({ what: '* /settings', status: 503 }); // the app can neither read nor change the home
  await lamp.unplug();
  await app.untilRoute(lamp, 'offline');

  createRoutine(createWakeupRoutine([lamp.deviceId], { id: 201 }));
  await lamp.plugIn();

  const commands = WEEKDAYS_AT_6_30 + SWITCH_ON + DIM_TO_HALF; // what a wakeup routine does
  await vi.waitFor(() => expect(lamp.slots).toMatchObject([{ id: 201, commands }]));
});

it('a timer that was deleted while its lamp was unplugged is removed after an app restart', async () => {
  const lamp = home.device('Dining lamp');
  const TIMER = 6;
  await app.untilRoute(lamp, 'local');
  app.store.dispatch(app.timerActions.addTimer(createTeaTimer([lamp.deviceId], { id: TIMER })));
  const getTimer = () => app.store.getState().timers[TIMER]!;
  await app.startTimer(getTimer());
  expect(getUsedSlots(lamp)).toContain(TIMER);

  await lamp.unplug();
  await app.untilRoute(lamp, 'offline');
  await app.stopTimer(getTimer());
  app.store.dispatch(app.timerActions.deleteTimer(TIMER));

  await app.close();
  await openApp();
  await lamp.plugIn();

  await vi.waitFor(() => expect(getUsedSlots(lamp)).not.toContain(TIMER));
});

describe('an app that starts while the cloud is down', () => {
  const TIMER = 5;
  const ROUTINE = 210;
  const DELETED_ROUTINE = 250;
  let lamp: SimulatedDevice;

  beforeEach(async () => {
    lamp = home.device('Dining lamp');
    await app.untilRoute(lamp, 'local');
    await app.close();
    // The lamp has all three schedules. The cloud has only the timer and the first routine.
    await storeSchedules(home, lamp, { timer: TIMER, routine: ROUTINE, deletedRoutine: DELETED_ROUTINE });

    home.cloud.faults.add({ what: 'GET /settings', status: 503 }); // the app can't read which schedules still exist
    await openApp();
    await app.untilRoute(lamp, 'local');
    app.checkRoutines(); // looks for deleted routines, as the app does some seconds after its start
  });

  it('removes no schedules from a lamp, because other phones may have stored them', async () => {
    await new Promise((resolve) => setTimeout(resolve, 4 * PAUSE_BEFORE_REMOVAL));

    expect(getUsedSlots(lamp)).toEqual([TIMER, ROUTINE, DELETED_ROUTINE]);
  });

  it('removes only the deleted routine from a lamp when the cloud is back', async () => {
    home.cloud.faults.clear();

    await vi.waitFor(() => expect(getUsedSlots(lamp)).toEqual([TIMER, ROUTINE]));
  });

  it('leaves a timer running when the cloud is back', async () => {
    home.cloud.faults.clear();
    await vi.waitFor(() => expect(getUsedSlots(lamp)).toEqual([TIMER, ROUTINE])); // the deleted routine has been removed

    // The timer switches the lamp on after five minutes.
    lamp.change({ status: 'off' });
    home.clock.advance(5 * 60_000);
    expect(lamp.state.status).toBe('on');
  });
});

/** Saves a new routine as the app's editor does. The app also sends it to the lamps, as soon as they can be reached. */
function createRoutine(routine: Routine): void {
  app.store.dispatch(app.routineActions.addRoutine(routine));
  app.routineCommands.addRoutineToAllDevices(routine, []); // it plays none of the user's effects
}
