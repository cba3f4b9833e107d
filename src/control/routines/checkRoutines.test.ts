import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { cloudService } from '#/communication/cloud/api/cloudService';
import { keepLeftOut, readSettingsPart } from '#/communication/cloud/document/settingsRecords';
import { deviceActions } from '#/devices/devicesSlice';
import { type Routine, routineActions } from '#/devices/schedules/routinesSlice';
import { timerActions } from '#/devices/schedules/timersSlice';
import { openTestHome, type TestDevice, type TestHome } from '../testing/openTestHome';
import { wakeup, wakeupCommands } from '../testing/schedules';
import { checkRoutines } from './checkRoutines';
import { RoutineQueueWorker } from './RoutineQueueWorker';
import { readQueue } from './slotQueue';

// The routine `wakeup` has the number 201. Lamps store it in the slot with this number.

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

const storeInApp = (routine: Routine) => home.store.dispatch(routineActions.addRoutine(routine));
const getSlots = (device: TestDevice) => Object.keys(device.stored).map(Number);

/** Starts a check in which the cloud relays the lamp's list of slots. It has no list of the lamp that is away. */
function startCheck(device = lamp) {
  const routines = device.slots.handle({ action: 'list' }).routines as { id: number }[];
  const sendBatchCommand = vi.fn(async () => ({
    firstCommandResponse: [
      { deviceId: 'cloud-lamp', routines },
      { deviceId: 'unknown', routines: [] },
      { deviceId: 'cloud-away' },
    ],
  }));
  void checkRoutines(sendBatchCommand, new AbortController().signal);
  return sendBatchCommand;
}

async function check(device = lamp): Promise<void> {
  startCheck(device);
  await home.pass(30_000);
}

it('adds a routine that a lamp lacks', async () => {
  storeInApp(wakeup(['lamp']));
  await check();
  expect(lamp.stored).toEqual({ 201: wakeupCommands() });
});

it('deletes routines that were removed, switched off or moved to another lamp', async () => {
  for (const slot of [201, 202, 203, 204]) lamp.fillSlot(slot, wakeupCommands());
  storeInApp(wakeup(['lamp'], { id: 201 }));
  storeInApp(wakeup(['lamp'], { id: 202, isEnabled: false }));
  storeInApp(wakeup(['other-lamp'], { id: 203 }));
  await check();
  expect(getSlots(lamp)).toEqual([201]);
});

it('deletes ended timers, but no running ones', async () => {
  const timer = { name: 'Tea', duration: 1, tasks: [], savedDevices: ['lamp'] };
  home.store.dispatch(timerActions.addTimer({ ...timer, id: 5, runningUntil: Date.now() + 1000 }));
  home.store.dispatch(timerActions.addTimer({ ...timer, id: 6, runningUntil: 0 }));
  lamp.fillSlot(5, 's 1;');
  lamp.fillSlot(6, 's 1;');
  await check();
  expect(getSlots(lamp)).toEqual([5]);
});

it('keeps the scene in slot 0, and routines that only newer apps can read', async () => {
  const unreadable = { id: 208, tasks: 'dim' };
  keepLeftOut('token', readSettingsPart('token', { routines: [unreadable] }));
  lamp.fillSlot(0, 's 1;');
  lamp.fillSlot(208, 's 1;');
  await check();
  expect(getSlots(lamp)).toEqual([0, 208]);
  expect(readQueue('lamp')).toEqual([]);
});

it('also updates slots that were already in the queue', async () => {
  home.store.dispatch(
    deviceActions.updateDevice({ localDeviceId: 'lamp', routinesRequireUpdate: [205, 206] }),
  );
  lamp.fillSlot(205, 's 1;');
  storeInApp(wakeup(['lamp'], { id: 206 }));
  await check();
  expect(getSlots(lamp)).toEqual([206]);
});

it('requests the slots of all connected lamps that are registered in the cloud', async () => {
  home.addDevice('unregistered');
  const sendBatchCommand = startCheck();
  await home.pass(30_000);
  expect(sendBatchCommand.mock.calls).toEqual([
    [[{ id: 'cloud-lamp', firstCommand: { type: 'routine', action: 'list' } }]],
  ]);
});

describe('while the cloud is down', () => {
  it('waits with all changes until it knows what other phones have changed', async () => {
    home.store.dispatch(deviceActions.updateDevice({ localDeviceId: 'lamp', routinesRequireUpdate: [202] }));
    lamp.fillSlot(202, 's 1;');
    lamp.fillSlot(203, 's 1;');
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
});

it('keeps the routines on a device whose type only newer apps know', async () => {
  home.store.dispatch(deviceActions.removeDevice({ localDeviceId: 'lamp' }));
  const sprinkler = home.addDevice('sprinkler', {
    cloudDeviceId: 'cloud-lamp',
    productId: '@tovra.garden.sprinkler',
  });
  storeInApp(wakeup(['sprinkler']));
  sprinkler.fillSlot(7, 's 1;');
  sprinkler.fillSlot(201, 's 1;');
  await check(sprinkler);
  expect(getSlots(sprinkler)).toEqual([201]);
});
