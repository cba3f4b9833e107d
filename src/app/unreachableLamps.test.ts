import { join } from 'node:path';
import { afterAll, afterEach, beforeAll, expect, it, vi } from 'vitest';
import { createTeaTimer, createWakeupRoutine } from '#/control/testing/schedules';
import type { Routine } from '#/devices/schedules/routinesSlice';
import { DIM_TO_HALF, SWITCH_ON, WEEKDAYS_AT_6_30 } from '#/devices/testing/deviceCommands';
import type { SimulatedDevice } from '../../simulated-home/devices/simulatedDevice';
import { startTestHome, type TestHome } from '../../simulated-home/testing/startTestHome';
import { type AppAtHome, startAppAtHome } from './testing/startAppAtHome';

// Lamps store routines and timers in numbered slots, and run them themselves. The app updates the slots when it can.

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

async function unplug(lamp: SimulatedDevice): Promise<void> {
  await lamp.unplug();
  await app.untilRoute(lamp, 'offline');
}

const getUsedSlots = (lamp: SimulatedDevice) => lamp.slots.map(({ id }) => id);

it('a routine reaches a lamp that was unplugged, even if the cloud couldn’t save the routine', async () => {
  const lamp = home.device('Bedside lamp');
  await app.untilRoute(lamp, 'local');
  home.cloud.faults.add({ what: '* /settings', status: 503 }); // so the cloud can't save the routine
  await unplug(lamp);

  createRoutine(createWakeupRoutine([lamp.deviceId], { id: 201 }));
  await lamp.plugIn();

  const commands = WEEKDAYS_AT_6_30 + SWITCH_ON + DIM_TO_HALF; // what a wakeup routine does
  await vi.waitFor(() => expect(lamp.slots).toMatchObject([{ id: 201, commands }]));
});

it('a timer that was deleted while its lamp was unplugged is removed after an app restart', async () => {
  const lamp = home.device('Dining lamp');
  await app.untilRoute(lamp, 'local');
  await startTimer(6, lamp);
  expect(getUsedSlots(lamp)).toContain(6);

  await unplug(lamp);
  await deleteTimer(6);
  await app.close();
  await openApp();
  await lamp.plugIn();

  await vi.waitFor(() => expect(getUsedSlots(lamp)).not.toContain(6));
});

/** Saves a new routine as the app's editor does. The app also sends it to the lamps, as soon as they can be reached. */
function createRoutine(routine: Routine): void {
  app.store.dispatch(app.routineActions.addRoutine(routine));
  app.routineCommands.addRoutineToAllDevices(routine, []); // it plays none of the user's effects
}

async function startTimer(id: number, { deviceId }: SimulatedDevice): Promise<void> {
  app.store.dispatch(app.timerActions.addTimer(createTeaTimer([deviceId], { id })));
  await app.startTimer(app.store.getState().timers[id]!);
}

async function deleteTimer(id: number): Promise<void> {
  await app.stopTimer(app.store.getState().timers[id]!);
  app.store.dispatch(app.timerActions.deleteTimer(id));
}
