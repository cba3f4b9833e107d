import { afterEach, beforeEach, expect, it } from 'vitest';
import { applyReceivedSettings } from '#/communication/cloud/sync/applySettings';
import { routineActions } from '#/devices/schedules/routinesSlice';
import { timerActions } from '#/devices/schedules/timersSlice';
import { openTestHome, type TestDevice, type TestHome } from '../testing/openTestHome';
import {
  createTeaTimer,
  createWakeupRoutine,
  teaTimerCommands,
  wakeupRoutineCommands,
} from '../testing/schedules';
import { RoutineQueueWorker } from './RoutineQueueWorker';
import { scheduleConflictSagas } from './scheduleConflictSagas';
import { noteUnsavedChange } from './testing/noteUnsavedChange';

// When this phone creates a routine or timer, other phones don't know it at first. If they find it on a lamp, they delete
// it there.

let home: TestHome;
let lamp: TestDevice;
let worker: RoutineQueueWorker;
beforeEach(() => {
  home = openTestHome();
  home.store.runSaga(scheduleConflictSagas);
  worker = new RoutineQueueWorker(); // sends routines to the lamp
  lamp = home.addDevice('lamp');
});
afterEach(() => {
  worker.stop();
  home.close();
});

/** Another phone deletes what the lamp has in this slot. Then this phone receives the lists of the other phone. */
function letOtherPhoneDelete(slot: number): void {
  lamp.clearSlot(slot);
  applyReceivedSettings({ routines: [], timers: [] });
}

it('a lamp gets back a new routine that another phone has deleted', async () => {
  addRoutine({ id: 201, knownTo: 'this phone' });

  letOtherPhoneDelete(201);
  await home.pass(5000);

  expect(lamp.stored).toEqual({ 201: wakeupRoutineCommands() });
});

it('a lamp does not get back a deleted routine that all phones knew', async () => {
  addRoutine({ id: 201, knownTo: 'all phones' });

  letOtherPhoneDelete(201);
  await home.pass(5000);

  expect(lamp.stored).toEqual({});
});

it('a lamp out of reach gets back its routine later', async () => {
  addRoutine({ id: 201, knownTo: 'this phone' });
  home.connect(lamp, { status: 'offline' });
  letOtherPhoneDelete(201);
  await home.pass(5000);

  home.connect(lamp);
  await home.pass(5000);

  expect(lamp.stored).toEqual({ 201: wakeupRoutineCommands() });
});

// Lamps store a timer as "R", its remaining seconds, and what it does then.
const ABOUT_200_SECONDS = expect.stringMatching(/^R (200|199);/);

it('a lamp gets back a new timer that another phone has deleted, with its remaining time', async () => {
  addNewTimer({ id: 5, remainingSeconds: 200 });

  letOtherPhoneDelete(5);
  await home.pass(5000);

  expect(lamp.stored).toEqual({ 5: ABOUT_200_SECONDS });
});

it('a lamp out of reach gets back a timer later, with its remaining time', async () => {
  addNewTimer({ id: 5, remainingSeconds: 300 });
  home.connect(lamp, { status: 'offline' });
  letOtherPhoneDelete(5);
  await home.pass(100_000); // leaves 200 of the 300 seconds

  home.connect(lamp);
  await home.untilAnswered();

  expect(lamp.stored).toEqual({ 5: ABOUT_200_SECONDS });
});

/** Adds a routine to the app and the lamp. */
function addRoutine({ id, knownTo }: { id: number; knownTo: 'this phone' | 'all phones' }): void {
  const routine = createWakeupRoutine(['lamp'], { id });
  home.store.dispatch(routineActions.setRoutines({ [id]: routine }));
  lamp.fillSlot(id, wakeupRoutineCommands());
  if (knownTo === 'this phone') noteUnsavedChange('routines', id, 'new');
}

/** Adds a running timer to the app and the lamp. The cloud and other phones don't know it yet. */
function addNewTimer({ id, remainingSeconds }: { id: number; remainingSeconds: number }): void {
  const runningUntil = Date.now() + 1000 * remainingSeconds;
  const timer = createTeaTimer(['lamp'], { id, runningUntil, savedDevices: ['lamp'] });
  home.store.dispatch(timerActions.setTimers({ [id]: timer }));
  lamp.fillSlot(id, teaTimerCommands(remainingSeconds));
  noteUnsavedChange('timers', id, 'new');
}
