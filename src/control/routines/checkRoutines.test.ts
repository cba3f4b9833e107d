import { afterEach, beforeEach, expect, it } from 'vitest';
import { keepLeftOut, readSettingsPart } from '#/communication/cloud/document/settingsRecords';
import { type Routine, routineActions } from '#/devices/schedules/routinesSlice';
import { timerActions } from '#/devices/schedules/timersSlice';
import { SWITCH_ON } from '#/devices/testing/deviceCommands';
import { openTestHome, type TestDevice, type TestHome } from '../testing/openTestHome';
import { createTeaTimer, createWakeupRoutine, wakeupRoutineCommands } from '../testing/schedules';
import { RoutineQueueWorker } from './RoutineQueueWorker';
import { readQueue } from './slotQueue';
import { startRoutineCheck } from './testing/startRoutineCheck';

// After its start, the app compares the slots of all lamps with its own routines and timers, and corrects the lamps. A
// routine or timer has the same number as its slot.

let home: TestHome;
let lamp: TestDevice;
/** Corrects the slots in which the check has found a difference. */
let worker: RoutineQueueWorker;
beforeEach(() => {
  home = openTestHome();
  worker = new RoutineQueueWorker();
  lamp = home.addDevice('lamp', { cloudDeviceId: 'cloud-lamp' });
});
afterEach(() => {
  worker.stop();
  home.close();
});

it('a lamp gets a routine that it lacks', async () => {
  storeInApp(createWakeupRoutine(['lamp'], { id: 201 }));

  await checkAndCorrect(lamp);

  expect(lamp.stored).toEqual({ 201: wakeupRoutineCommands() });
});

it('a lamp loses routines that were removed, switched off or moved to another lamp', async () => {
  fillSlots(lamp, 201, 202, 203, 204);
  storeInApp(createWakeupRoutine(['lamp'], { id: 201 }));
  storeInApp(createWakeupRoutine(['lamp'], { id: 202, isEnabled: false }));
  storeInApp(createWakeupRoutine(['other-lamp'], { id: 203 }));
  // The routine 204 was removed.

  await checkAndCorrect(lamp);

  expect(getSlots(lamp)).toEqual([201]);
});

it('a lamp loses timers that have ended, but keeps running ones', async () => {
  const [running, ended] = [5, 6];
  fillSlots(lamp, running, ended);
  storeTimerOfLamp({ id: running, runningUntil: Date.now() + 60_000 });
  storeTimerOfLamp({ id: ended, runningUntil: 0 });

  await checkAndCorrect(lamp);

  expect(getSlots(lamp)).toEqual([running]);
});

it('a lamp keeps its scene, which is in slot 0', async () => {
  fillSlots(lamp, 0);

  await checkAndCorrect(lamp);

  expect(getSlots(lamp)).toEqual([0]);
  expect(readQueue('lamp')).toEqual([]); // nor will it be deleted later
});

it('a lamp keeps a routine that only newer apps can read', async () => {
  fillSlots(lamp, 208);
  receiveUnreadableRoutine(208);

  await checkAndCorrect(lamp);

  expect(getSlots(lamp)).toEqual([208]);
  expect(readQueue('lamp')).toEqual([]); // nor will it be deleted later
});

// Only newer apps know sprinklers, and may have added one to any routine. This app can't see that.
it('a device of an unknown type only loses routines that were removed from the app', async () => {
  const sprinkler = home.addDevice('sprinkler', {
    cloudDeviceId: 'cloud-sprinkler',
    productId: '@tovra.garden.sprinkler',
  });
  fillSlots(sprinkler, 201, 202);
  storeInApp(createWakeupRoutine(['lamp'], { id: 201 })); // doesn't list the sprinkler
  // The routine 202 was removed.

  await checkAndCorrect(sprinkler);

  expect(getSlots(sprinkler)).toEqual([201]);
});

async function checkAndCorrect(device: TestDevice): Promise<void> {
  startRoutineCheck(device);
  await home.pass(30_000);
}

/** Adds a routine to the app without sending it to its lamps. */
function storeInApp(routine: Routine): void {
  home.store.dispatch(routineActions.addRoutine(routine));
}

/** Adds a timer to the app that was sent to the lamp earlier. */
function storeTimerOfLamp(timer: { id: number; runningUntil: number }): void {
  home.store.dispatch(timerActions.addTimer(createTeaTimer([], { ...timer, savedDevices: ['lamp'] })));
}

function fillSlots(device: TestDevice, ...slots: number[]): void {
  for (const slot of slots) device.fillSlot(slot, SWITCH_ON);
}

function getSlots(device: TestDevice): number[] {
  return Object.keys(device.stored).map(Number);
}

/** Receives a routine from the cloud whose tasks are in an unknown format. The app keeps it aside. */
function receiveUnreadableRoutine(id: number): void {
  const account = 'token';
  keepLeftOut(account, readSettingsPart(account, { routines: [{ id, tasks: 'unknown format' }] }));
}
