import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { cloudService } from '#/communication/cloud/api/cloudService';
import { keepLeftOut, readSettingsPart } from '#/communication/cloud/document/settingsRecords';
import { deviceActions } from '#/devices/devicesSlice';
import { type Routine, routineActions } from '#/devices/schedules/routinesSlice';
import { timerActions } from '#/devices/schedules/timersSlice';
import { SWITCH_ON } from '#/devices/testing/deviceCommands';
import { openTestHome, type TestDevice, type TestHome } from '../testing/openTestHome';
import { tea, wakeup, wakeupCommands } from '../testing/schedules';
import { checkRoutines } from './checkRoutines';
import { RoutineQueueWorker } from './RoutineQueueWorker';
import { readQueue } from './slotQueue';

// After its start, the app requests the used slots of all lamps from the cloud. What differs from the app's own
// routines and timers is queued, and a worker then corrects the lamps. A routine or timer has the same number as its
// slot.

let home: TestHome;
let lamp: TestDevice;
let worker: RoutineQueueWorker;
beforeEach(() => {
  home = openTestHome();
  worker = new RoutineQueueWorker();
  lamp = home.addDevice('lamp', { cloudDeviceId: 'cloud-lamp' });
  home.connect(home.addDevice('away', { cloudDeviceId: 'cloud-away' }), { status: 'offline' });
});
afterEach(() => {
  worker.stop();
  home.close();
});

/** Adds a routine to the app without sending it to its lamps. */
const storeInApp = (routine: Routine) => home.store.dispatch(routineActions.addRoutine(routine));

function fillSlots(device: TestDevice, ...slots: number[]): void {
  for (const slot of slots) device.fillSlot(slot, SWITCH_ON);
}
const getSlots = (device: TestDevice) => Object.keys(device.stored).map(Number);

/** Starts a check. Returns the request for the used slots, which the cloud answers. */
function startCheck(device = lamp) {
  const { routines: usedSlots } = device.slots.handle({ action: 'list' }) as { routines: { id: number }[] };
  const sendBatchCommand = vi.fn(async () => ({
    firstCommandResponse: [
      { deviceId: device.device.cloudDeviceId!, routines: usedSlots },
      { deviceId: 'cloud-unknown', routines: [] }, // the app doesn't have this device
      { deviceId: 'cloud-away' }, // has not answered the cloud
    ],
  }));
  void checkRoutines(sendBatchCommand, new AbortController().signal);
  return sendBatchCommand;
}

/** Lets the app check a device and correct it. */
async function check(device = lamp): Promise<void> {
  startCheck(device);
  await home.pass(30_000);
}

it('a lamp gets a routine that it lacks', async () => {
  storeInApp(wakeup(['lamp'], { id: 201 }));
  await check();
  expect(lamp.stored).toEqual({ 201: wakeupCommands() });
});

it('a lamp loses routines that were removed, switched off or moved to another lamp', async () => {
  fillSlots(lamp, 201, 202, 203, 204);
  storeInApp(wakeup(['lamp'], { id: 201 }));
  storeInApp(wakeup(['lamp'], { id: 202, isEnabled: false }));
  storeInApp(wakeup(['other-lamp'], { id: 203 }));
  // The routine 204 was removed.
  await check();
  expect(getSlots(lamp)).toEqual([201]);
});

it('a lamp loses timers that have ended, but keeps running ones', async () => {
  const [running, ended] = [5, 6];
  fillSlots(lamp, running, ended);
  const addTimer = (id: number, runningUntil: number) =>
    home.store.dispatch(timerActions.addTimer(tea([], { id, runningUntil, savedDevices: ['lamp'] })));
  addTimer(running, Date.now() + 60_000);
  addTimer(ended, 0);
  await check();
  expect(getSlots(lamp)).toEqual([running]);
});

it('a lamp keeps its scene, which is in slot 0', async () => {
  fillSlots(lamp, 0);
  await check();
  expect(getSlots(lamp)).toEqual([0]);
  expect(readQueue('lamp')).toEqual([]);
});

it('a lamp keeps a routine that only newer apps can read', async () => {
  fillSlots(lamp, 208);
  receiveUnreadableRoutine(208);
  await check();
  expect(getSlots(lamp)).toEqual([208]);
  expect(readQueue('lamp')).toEqual([]);
});

it('a device of an unknown type keeps every routine that the app has', async () => {
  const sprinkler = home.addDevice('sprinkler', {
    cloudDeviceId: 'cloud-sprinkler',
    productId: '@tovra.garden.sprinkler',
  });
  fillSlots(sprinkler, 201, 202);
  storeInApp(wakeup(['lamp'], { id: 201 })); // a newer app may have added a task for the sprinkler
  // The routine 202 was removed.
  await check(sprinkler);
  expect(getSlots(sprinkler)).toEqual([201]);
});

it('slots that were in the queue before are updated as well', async () => {
  const [removed, added] = [205, 206];
  fillSlots(lamp, removed);
  storeInApp(wakeup(['lamp'], { id: added }));
  fillQueue(removed, added);
  await check();
  expect(getSlots(lamp)).toEqual([added]);
});

it('the slots are requested for all connected lamps that are registered in the cloud', async () => {
  home.addDevice('unregistered');
  const sendBatchCommand = startCheck();
  await home.pass(30_000);
  expect(sendBatchCommand).toHaveBeenCalledExactlyOnceWith([
    { id: 'cloud-lamp', firstCommand: { type: 'routine', action: 'list' } },
  ]);
});

it('nothing changes until the app has read from the cloud what other phones have changed', async () => {
  // The lamp has the routines 202 and 203, but the app only has 201. Without the cloud's list, the app would replace them.
  fillSlots(lamp, 202, 203);
  fillQueue(202);
  storeInApp(wakeup(['lamp'], { id: 201 }));
  vi.mocked(cloudService.syncDataFromCloud).mockRejectedValue(new Error('offline'));
  startCheck();
  await home.pass(60_000);
  expect(getSlots(lamp)).toEqual([202, 203]);

  // Another phone has replaced the routine 201 with 203.
  const settings = { configuration: {}, routines: [wakeup(['lamp'], { id: 203 })] };
  vi.mocked(cloudService.syncDataFromCloud).mockResolvedValue(settings);
  await home.pass(60_000);
  expect(getSlots(lamp)).toEqual([203]);
});

/** Notes slots that an earlier run of the app hasn't updated yet. */
function fillQueue(...slots: number[]): void {
  home.store.dispatch(deviceActions.updateDevice({ localDeviceId: 'lamp', routinesRequireUpdate: slots }));
}

/** Receives a routine from the cloud whose tasks are in an unknown format. The app keeps it aside. */
function receiveUnreadableRoutine(id: number): void {
  keepLeftOut('token', readSettingsPart('token', { routines: [{ id, tasks: 'unknown format' }] }));
}
