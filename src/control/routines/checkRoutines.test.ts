import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { cloudService } from '#/communication/cloud/api/cloudService';
import { keepLeftOut, readSettingsPart } from '#/communication/cloud/document/settingsRecords';
import { deviceActions } from '#/devices/devicesSlice';
import { routineActions } from '#/devices/schedules/routinesSlice';
import { timerActions } from '#/devices/schedules/timersSlice';
import { openTestHome, type TestHome } from '../testing/openTestHome';
import { wakeup } from '../testing/schedules';
import { checkRoutines } from './checkRoutines';
import { RoutineQueueWorker } from './RoutineQueueWorker';

let home: TestHome;
let worker: RoutineQueueWorker;
beforeEach(() => {
  home = openTestHome();
  worker = new RoutineQueueWorker();
});
afterEach(() => {
  worker.stop();
  home.close();
});

test('adds missing routines to a device and deletes surplus ones, but no running timer', async () => {
  const lamp = home.addDevice('lamp', { cloudDeviceId: 'cloud-lamp' });
  home.addDevice('unregistered');
  home.connect(home.addDevice('away', { cloudDeviceId: 'cloud-away' }), { status: 'offline' });
  for (const id of [0, 5, 6, 202, 203, 204, 205, 207, 208]) {
    lamp.slots.handle({ action: 'put', id: String(id), commands: 's 1;' });
  }
  home.store.dispatch(routineActions.addRoutine(wakeup(['lamp'])));
  home.store.dispatch(routineActions.addRoutine(wakeup(['lamp'], { id: 202 })));
  home.store.dispatch(routineActions.addRoutine(wakeup(['lamp'], { id: 203, isEnabled: false })));
  home.store.dispatch(routineActions.addRoutine(wakeup(['lamp'], { id: 206 })));
  home.store.dispatch(routineActions.addRoutine(wakeup(['away'], { id: 207 })));
  // Slots that are already in the queue are updated as well.
  home.store.dispatch(
    deviceActions.updateDevice({ localDeviceId: 'lamp', routinesRequireUpdate: [205, 206] }),
  );
  const timer = { name: 'Tea', duration: 1, tasks: [], savedDevices: ['lamp'] };
  home.store.dispatch(timerActions.addTimer({ ...timer, id: 5, runningUntil: Date.now() + 1000 }));
  home.store.dispatch(timerActions.addTimer({ ...timer, id: 6, runningUntil: 0 }));

  // A routine that this app can't read.
  keepLeftOut('token', readSettingsPart('token', { routines: [{ id: 208, tasks: 'dim' }] }));

  const sendBatchCommand = vi.fn(async () => ({
    firstCommandResponse: [
      {
        deviceId: 'cloud-lamp',
        routines: lamp.slots.handle({ action: 'list' }).routines as { id: number }[],
      },
      { deviceId: 'unknown', routines: [] },
      { deviceId: 'cloud-away' },
    ],
  }));
  void checkRoutines(sendBatchCommand, new AbortController().signal);
  await home.pass(30_000);
  expect(sendBatchCommand.mock.calls).toEqual([
    [[{ id: 'cloud-lamp', firstCommand: { type: 'routine', action: 'list' } }]],
  ]);
  expect(Object.keys(lamp.stored)).toEqual(['0', '5', '201', '202', '206', '208']);
});

test('changes no slots until it has read what other phones have changed', async () => {
  const lamp = home.addDevice('lamp', { cloudDeviceId: 'c1', routinesRequireUpdate: [202] });
  for (const id of [202, 203]) lamp.slots.handle({ action: 'put', id: String(id), commands: 's 1;' });
  const read = vi.mocked(cloudService.syncDataFromCloud).mockRejectedValue(new Error('offline'));
  home.store.dispatch(routineActions.addRoutine(wakeup(['lamp'])));
  const answer = { firstCommandResponse: [{ deviceId: 'c1', routines: [{ id: 202 }, { id: 203 }] }] };
  void checkRoutines(async () => answer, new AbortController().signal);
  await home.pass(60_000);
  expect(Object.keys(lamp.stored)).toEqual(['202', '203']);

  read.mockResolvedValue({ configuration: {}, routines: [wakeup(['lamp'], { id: 203 })] });
  await home.pass(60_000);
  expect(Object.keys(lamp.stored)).toEqual(['203']);
});

test('keeps the routines on a device whose type only newer apps know', async () => {
  const newcomer = home.addDevice('newcomer', { cloudDeviceId: 'c1', productId: '@tovra.garden.sprinkler' });
  home.store.dispatch(routineActions.addRoutine(wakeup(['newcomer'])));
  for (const id of [7, 201]) newcomer.slots.handle({ action: 'put', id: String(id), commands: 's 1;' });
  const answer = { firstCommandResponse: [{ deviceId: 'c1', routines: [{ id: 7 }, { id: 201 }] }] };
  void checkRoutines(async () => answer, new AbortController().signal);
  await home.pass(30_000);
  expect(Object.keys(newcomer.stored)).toEqual(['201']);
});
