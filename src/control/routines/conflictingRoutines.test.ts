import { afterEach, beforeEach, describe, expect, it } from 'vitest';
import { applyCloudSettings, applyReceivedSettings } from '#/communication/cloud/sync/applySettings';
import { settingsSyncActions } from '#/communication/cloud/sync/settingsSyncSlice';
import { scheduleMovedSignal } from '#/communication/cloud/sync/syncSignals';
import { connectionTimeouts } from '#/communication/connectionTimeouts';
import { routineActions } from '#/devices/schedules/routinesSlice';
import { timerActions } from '#/devices/schedules/timersSlice';
import { openTestHome, type TestDevice, type TestHome } from '../testing/openTestHome';
import { tea, wakeup, wakeupCommands } from '../testing/schedules';
import { RoutineQueueWorker } from './RoutineQueueWorker';
import { scheduleConflictSagas } from './scheduleConflictSagas';
import { createRoutine } from './testing/userRoutines';

// The routine `wakeup` has the number 201. Lamps store it in the slot with this number.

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

it('a routine whose number now belongs to another phone’s routine is moved to its new slot', async () => {
  lamp.fillSlot(201, wakeupCommands());
  home.store.dispatch(
    routineActions.setRoutines({ 201: wakeup(['elsewhere']), 202: wakeup(['lamp'], { id: 202 }) }),
  );

  home.store.dispatch(scheduleMovedSignal({ kind: 'routines', from: 201, to: 202 }));
  await home.pass(10_000);

  expect(lamp.stored).toEqual({ 202: wakeupCommands() });
});

it('if two phones change a routine at the same time, its lamp ends up with the later version', async () => {
  createRoutine(wakeup(['lamp']));
  await home.pass(5000);
  expect(lamp.stored).toEqual({ 201: wakeupCommands() });

  applyReceivedSettings({ routines: [wakeup(['lamp'], { hour: 9 })] });
  await home.pass(5000);

  expect(lamp.stored).toEqual({ 201: wakeupCommands({ hour: 9 }) });
});

it('a removed routine is deleted from its lamp each time another phone that doesn’t know of the removal restores it', async () => {
  const removal = { kind: 'removed' as const, parts: {} };
  home.store.dispatch(settingsSyncActions.noteOwnChanges({ routines: { 201: removal } }));
  await home.pass(connectionTimeouts.settling);

  lamp.fillSlot(201, wakeupCommands());
  applyCloudSettings({ routines: [wakeup(['lamp'])] }); // the cloud doesn't have the removal yet
  await home.pass(10_000);
  expect(lamp.stored).toEqual({});

  lamp.fillSlot(201, wakeupCommands());
  applyCloudSettings({ routines: [] });
  await home.pass(10_000);
  expect(lamp.stored).toEqual({});
});

describe('a new routine and a running timer that the cloud has lost', () => {
  it.each([
    ['at once', 'connected'],
    ['as soon as it is within reach', 'offline'],
  ] as const)('are stored on their lamp again %s', async (_, status) => {
    home.connect(lamp, { status });
    home.store.dispatch(routineActions.setRoutines({ 201: wakeup(['lamp']) }));
    const running = tea(['lamp'], { runningUntil: Date.now() + 200_000, savedDevices: ['lamp'] });
    home.store.dispatch(timerActions.setTimers({ 5: running }));
    const created = { kind: 'new' as const, parts: { '': '' } };
    home.store.dispatch(
      settingsSyncActions.noteOwnChanges({ routines: { 201: created }, timers: { 5: created } }),
    );

    applyReceivedSettings({ routines: [], timers: [] });
    await home.pass(1000);
    home.connect(lamp);
    await home.pass(5000);

    expect(lamp.stored).toEqual({
      5: expect.stringMatching(/^R (199|200);/), // the rest of the timer's time
      201: wakeupCommands(),
    });
  });
});
