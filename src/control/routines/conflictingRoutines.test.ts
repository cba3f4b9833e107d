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

// Each phone sends its schedules to the lamps itself. If two phones disagree, a lamp may have got the wrong version.

let home: TestHome;
let lamp: TestDevice;
/** Sends queued routines to the lamps. */
let worker: RoutineQueueWorker;
beforeEach(() => {
  home = openTestHome();
  home.store.runSaga(scheduleConflictSagas);
  worker = new RoutineQueueWorker();
  lamp = home.addDevice('lamp');
});
afterEach(() => {
  worker.stop();
  home.close();
});

it('a lamp gets the new version of a routine that another phone has changed', async () => {
  createRoutine(createWakeupRoutine(['lamp'], { id: 201, hour: 6 }));
  await home.pass(5000);
  expect(lamp.stored).toEqual({ 201: wakeupRoutineCommands({ hour: 6 }) });

  const changedByOtherPhone = createWakeupRoutine(['lamp'], { id: 201, hour: 9 });
  applyReceivedSettings({ routines: [changedByOtherPhone] });
  await home.pass(5000);

  expect(lamp.stored).toEqual({ 201: wakeupRoutineCommands({ hour: 9 }) });
});

// Lamps store a routine in the slot with its number. If two phones have each created a routine 201, one of them is
// renumbered.
it('a routine whose number changes from 201 to 202 moves to slot 202 of its lamp', async () => {
  lamp.fillSlot(201, wakeupRoutineCommands());
  const routineOfOtherPhone = createWakeupRoutine(['other-lamp'], { id: 201 });
  const renumberedRoutine = createWakeupRoutine(['lamp'], { id: 202 });
  home.store.dispatch(routineActions.setRoutines({ 201: routineOfOtherPhone, 202: renumberedRoutine }));

  // The app has the new number already. Now the lamp has to follow.
  home.store.dispatch(scheduleMovedSignal({ kind: 'routines', from: 201, to: 202 }));
  await home.pass(10_000);

  expect(lamp.stored).toEqual({ 202: wakeupRoutineCommands() });
});

// Other phones still find the routine in the cloud, and may send it to the lamp again.
describe('a routine whose removal couldn’t be saved in the cloud for a while', () => {
  beforeEach(async () => {
    noteUnsavedChange('routines', 201, 'removed');
    await home.pass(connectionTimeouts.settling); // before that, the cloud's list may only be outdated
  });

  it('is deleted from the lamp when this phone finds the routine in the cloud', async () => {
    sendRoutineFromOtherPhone();

    await readCloud({ routines: [createWakeupRoutine(['lamp'], { id: 201 })] });

    expect(lamp.stored).toEqual({});
  });

  it('is deleted from the lamp again when the cloud has saved the removal', async () => {
    await readCloud({ routines: [createWakeupRoutine(['lamp'], { id: 201 })] });
    sendRoutineFromOtherPhone();

    await readCloud({ routines: [] });

    expect(lamp.stored).toEqual({});
  });

  function sendRoutineFromOtherPhone(): void {
    lamp.fillSlot(201, wakeupRoutineCommands());
  }

  async function readCloud(settings: { routines: Routine[] }): Promise<void> {
    applyCloudSettings(settings);
    await home.pass(10_000);
  }
});
