import { afterEach, beforeEach, describe, expect, it } from 'vitest';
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

// This phone has sent a new routine or timer to a lamp. Another phone doesn't know it yet, and deletes it from the lamp.
// When this phone receives the other's lists, it notices that they lack the routine or timer, and checks the lamp.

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

describe.each([
  ['a connected lamp', 'connected'],
  ['a lamp that comes back into reach', 'offline'],
] as const)('%s', (_, statusAtFirst) => {
  beforeEach(() => {
    home.connect(lamp, { status: statusAtFirst });
  });

  it('gets back a new routine that another phone has deleted as unknown', async () => {
    createUnsavedRoutine(201);

    lamp.clearSlot(201); // by the other phone
    await receiveListsOfOtherPhone();
    await bringLampIntoReach();

    expect(lamp.stored).toEqual({ 201: wakeupRoutineCommands() });
  });

  it('gets back the remaining time of a new timer that another phone has deleted as unknown', async () => {
    startUnsavedTimer(5, { seconds: 200 });
    await home.pass(50_000);

    lamp.clearSlot(5); // by the other phone
    await receiveListsOfOtherPhone();
    await bringLampIntoReach();

    const ABOUT_150_SECONDS = /^R (149|150);/; // Lamps store a timer as "R", its seconds, and what it does then.
    expect(lamp.stored).toEqual({ 5: expect.stringMatching(ABOUT_150_SECONDS) });
  });

  /** Creates a routine in the app and on the lamp, but not in the cloud. */
  function createUnsavedRoutine(id: number): void {
    home.store.dispatch(routineActions.setRoutines({ [id]: createWakeupRoutine(['lamp'], { id }) }));
    noteUnsavedChange('routines', id, 'new');
    lamp.fillSlot(id, wakeupRoutineCommands());
  }

  /** Starts a timer in the app and on the lamp, but not in the cloud. */
  function startUnsavedTimer(id: number, { seconds }: { seconds: number }): void {
    const runningUntil = Date.now() + 1000 * seconds;
    const runningTimer = createTeaTimer(['lamp'], { id, runningUntil, savedDevices: ['lamp'] });
    home.store.dispatch(timerActions.setTimers({ [id]: runningTimer }));
    noteUnsavedChange('timers', id, 'new');
    lamp.fillSlot(id, teaTimerCommands(seconds));
  }

  /** Receives lists without the new routine or timer. */
  async function receiveListsOfOtherPhone(): Promise<void> {
    applyReceivedSettings({ routines: [], timers: [] });
    await home.pass(1000);
  }

  /** Changes nothing for a lamp that is already connected. */
  async function bringLampIntoReach(): Promise<void> {
    home.connect(lamp);
    await home.pass(5000);
  }
});
