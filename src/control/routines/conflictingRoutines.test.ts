import { afterEach, beforeEach, describe, expect, it } from 'vitest';
import { applyCloudSettings, applyReceivedSettings } from '#/communication/cloud/sync/applySettings';
import { scheduleMovedSignal } from '#/communication/cloud/sync/syncSignals';
import { connectionTimeouts } from '#/communication/connectionTimeouts';
import { type Routine, routineActions } from '#/devices/schedules/routinesSlice';
import { openTestHome, type TestDevice, type TestHome } from '../testing/openTestHome';
import { createWakeupRoutine, wakeupRoutineCommands } from '../testing/schedules';
import { RoutineQueueWorker } from './RoutineQueueWorker';
import { scheduleConflictSagas } from './scheduleConflictSagas';
import { noteUnsavedChange } from './testing/noteUnsavedChange';
import { createRoutine } from './testing/userRoutines';

// Each phone sends its routines to the lamps itself. If two phones disagree, a lamp may have got the wrong version.
// Lamps store the routine 201 in slot 201.

let home: TestHome;
let lamp: TestDevice;
let worker: RoutineQueueWorker;
beforeEach(() => {
  home = openTestHome();
  home.store.runSaga(scheduleConflictSagas);
  worker = new RoutineQueueWorker(); // corrects the routines on the lamps
  lamp = home.addDevice('lamp');
});
afterEach(() => {
  worker.stop();
  home.close();
});

/** Receives the routines that another phone has just changed. */
async function receiveFromOtherPhone(routines: Routine[]): Promise<void> {
  applyReceivedSettings({ routines });
  await home.pass(5000);
}

/** Reads the list of all routines from the cloud. */
async function readFromCloud(routines: Routine[]): Promise<void> {
  applyCloudSettings({ routines });
  await home.pass(10_000);
}

it('a lamp gets the new version of a routine that another phone has changed', async () => {
  createRoutine(createWakeupRoutine(['lamp'], { id: 201, hour: 6 }));
  await home.pass(5000);
  expect(lamp.stored).toEqual({ 201: wakeupRoutineCommands({ hour: 6 }) });

  await receiveFromOtherPhone([createWakeupRoutine(['lamp'], { id: 201, hour: 9 })]);

  expect(lamp.stored).toEqual({ 201: wakeupRoutineCommands({ hour: 9 }) });
});

// If two phones have each created a routine 201, one of the two routines gets the number 202.
it('a routine whose number changes from 201 to 202 moves to slot 202 of its lamp', async () => {
  lamp.fillSlot(201, wakeupRoutineCommands());
  const routineOfOtherPhone = createWakeupRoutine(['other-lamp'], { id: 201 });
  const renumberedRoutine = createWakeupRoutine(['lamp'], { id: 202 });
  home.store.dispatch(routineActions.setRoutines({ 201: routineOfOtherPhone, 202: renumberedRoutine }));

  home.store.dispatch(scheduleMovedSignal({ kind: 'routines', from: 201, to: 202 }));
  await home.pass(10_000);

  expect(lamp.stored).toEqual({ 202: wakeupRoutineCommands() });
});

describe('a routine that this phone has removed, but that the cloud still lists,', () => {
  beforeEach(async () => {
    lamp.fillSlot(201, wakeupRoutineCommands());
    noteUnsavedChange('routines', 201, 'removed');
    await home.pass(connectionTimeouts.settling); // before that, the cloud's list may only be outdated
    await readFromCloud([createWakeupRoutine(['lamp'], { id: 201 })]);
  });

  it('is deleted from its lamp', () => {
    expect(lamp.stored).toEqual({});
  });

  it('is deleted again if another phone sends it to the lamp before the cloud has removed it', async () => {
    lamp.fillSlot(201, wakeupRoutineCommands()); // by the other phone

    await readFromCloud([]);

    expect(lamp.stored).toEqual({});
  });
});
