import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { readSettingsPart } from '#/communication/cloud/sync/settingsRecords';
import { deviceActions } from '#/devices/devicesSlice';
import { routineActions } from '#/devices/schedules/routinesSlice';
import { timerActions } from '#/devices/schedules/timersSlice';
import { openTestHome, type TestHome } from '../testing/openTestHome';
import { wakeup } from '../testing/schedules';
import { checkRoutines } from './checkRoutines';

let home: TestHome;
beforeEach(() => {
  home = openTestHome();
});
afterEach(() => home.close());

test('puts what a device lacks and deletes what it should not have, but no running timer', async () => {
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
  // The queue brings these.
  home.store.dispatch(
    deviceActions.updateDevice({ localDeviceId: 'lamp', routinesRequireUpdate: [205, 206] }),
  );
  const timer = { name: 'Tea', duration: 1, tasks: [], savedDevices: ['lamp'] };
  home.store.dispatch(timerActions.addTimer({ ...timer, id: 5, runningUntil: Date.now() + 1000 }));
  home.store.dispatch(timerActions.addTimer({ ...timer, id: 6, runningUntil: 0 }));

  // A routine that this app cannot read.
  readSettingsPart('', { routines: [{ id: 208, tasks: 'dim' }] });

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
  await checkRoutines(sendBatchCommand);
  await home.pass(500);
  expect(sendBatchCommand.mock.calls).toEqual([
    [[{ id: 'cloud-lamp', firstCommand: { type: 'routine', action: 'list' } }]],
  ]);
  expect(Object.keys(lamp.stored)).toEqual(['0', '5', '201', '202', '205', '208']);
  expect(home.record('lamp').routineInfoList?.map(({ id }) => id)).toEqual([0, 5, 202, 205, 208, 201]);
});

test('leaves a device whose tasks only a newer app knows its routines', async () => {
  const newcomer = home.addDevice('newcomer', { cloudDeviceId: 'c1', productId: '@tovra.garden.sprinkler' });
  home.store.dispatch(routineActions.addRoutine(wakeup(['newcomer'])));
  for (const id of [7, 201]) newcomer.slots.handle({ action: 'put', id: String(id), commands: 's 1;' });
  await checkRoutines(async () => ({
    firstCommandResponse: [{ deviceId: 'c1', routines: [{ id: 7 }, { id: 201 }] }],
  }));
  await home.pass(500);
  expect(Object.keys(newcomer.stored)).toEqual(['201']);
});
