import { afterEach, beforeEach, describe, expect, it } from 'vitest';
import { applyCloudSettings, applyReceivedSettings } from '#/communication/cloud/sync/applySettings';
import { scheduleMovedSignal } from '#/communication/cloud/sync/syncSignals';
import { connectionTimeouts } from '#/communication/connectionTimeouts';
import { type Routine, routineActions } from '#/devices/schedules/routinesSlice';
import { timerActions } from '#/devices/schedules/timersSlice';
import { openTestHome, type TestDevice, type TestHome } from '../testing/openTestHome';
import { tea, wakeup, wakeupCommands } from '../testing/schedules';
import { RoutineQueueWorker } from './RoutineQueueWorker';
import { scheduleConflictSagas } from './scheduleConflictSagas';
import { noteUnsavedChange } from './testing/noteUnsavedChange';
import { createRoutine } from './testing/userRoutines';

// Each phone sends its schedules to the lamps itself. If two phones disagree, a lamp may have got the wrong version.

let home: TestHome;
let lamp: TestDevice;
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
  createRoutine(wakeup(['lamp'], { id: 201, hour: 6 }));
  await home.pass(5000);
  expect(lamp.stored).toEqual({ 201: wakeupCommands({ hour: 6 }) });

  const changedByOtherPhone = wakeup(['lamp'], { id: 201, hour: 9 });
  applyReceivedSettings({ routines: [changedByOtherPhone] });
  await home.pass(5000);

  expect(lamp.stored).toEqual({ 201: wakeupCommands({ hour: 9 }) });
});

it('a routine whose number changes from 201 to 202 moves from slot 201 of its lamp to slot 202', async () => {
  lamp.fillSlot(201, wakeupCommands());
  // Another phone has given the number 201 to a routine for another lamp.
  const theirs = wakeup(['other-lamp'], { id: 201 });
  const ours = wakeup(['lamp'], { id: 202 });
  home.store.dispatch(routineActions.setRoutines({ 201: theirs, 202: ours }));

  home.store.dispatch(scheduleMovedSignal({ kind: 'routines', from: 201, to: 202 }));
  await home.pass(10_000);

  expect(lamp.stored).toEqual({ 202: wakeupCommands() });
});

describe('a routine that was removed on this phone, but not yet from the cloud', () => {
  const routine = wakeup(['lamp'], { id: 201 });
  beforeEach(removeRoutineWithoutCloud);

  it('is deleted from the lamp if another phone has stored it there again', async () => {
    storeRoutineByOtherPhone();

    await readCloud({ routines: [routine] });

    expect(lamp.stored).toEqual({});
  });

  it('is deleted from the lamp a last time when the cloud has removed it, too', async () => {
    await readCloud({ routines: [routine] });
    storeRoutineByOtherPhone(); // which could still read it from the cloud

    await readCloud({ routines: [] });

    expect(lamp.stored).toEqual({});
  });

  async function removeRoutineWithoutCloud(): Promise<void> {
    noteUnsavedChange('routines', 201, 'removed');
    // In the first seconds, it is normal that the cloud still has the routine. The app checks the lamp only after that.
    await home.pass(connectionTimeouts.settling);
  }

  function storeRoutineByOtherPhone(): void {
    lamp.fillSlot(201, wakeupCommands());
  }

  async function readCloud(settings: { routines: Routine[] }): Promise<void> {
    applyCloudSettings(settings);
    await home.pass(10_000);
  }
});

describe.each([
  ['at once', 'connected'],
  ['as soon as the lamp is back within reach', 'offline'],
] as const)(
  'if another phone has deleted what it didn’t know from a lamp, the lamp gets back %s',
  (_, status) => {
    beforeEach(() => home.connect(lamp, { status }));

    it('a new routine', async () => {
      home.store.dispatch(routineActions.setRoutines({ 201: wakeup(['lamp'], { id: 201 }) }));
      noteUnsavedChange('routines', 201, 'new');

      await meetPhoneWithoutSchedules();

      expect(lamp.stored).toEqual({ 201: wakeupCommands() });
    });

    it('a running timer, with the time that is left', async () => {
      const runningUntil = Date.now() + 200_000;
      const timer = tea(['lamp'], { id: 5, runningUntil, savedDevices: ['lamp'] });
      home.store.dispatch(timerActions.setTimers({ 5: timer }));
      noteUnsavedChange('timers', 5, 'new');

      await meetPhoneWithoutSchedules();

      const ABOUT_200_SECONDS = /^R (199|200);/;
      expect(lamp.stored).toEqual({ 5: expect.stringMatching(ABOUT_200_SECONDS) });
    });

    async function meetPhoneWithoutSchedules(): Promise<void> {
      applyReceivedSettings({ routines: [], timers: [] });
      await home.pass(1000);
      home.connect(lamp);
      await home.pass(5000);
    }
  },
);
