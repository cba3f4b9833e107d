import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { cloudService } from '#/communication/cloud/api/cloudService';
import { deviceActions } from '#/devices/devicesSlice';
import { routineActions } from '#/devices/schedules/routinesSlice';
import { openTestHome, type TestDevice, type TestHome } from '../testing/openTestHome';
import { createWakeupRoutine, wakeupRoutineCommands } from '../testing/schedules';
import { RoutineQueueWorker } from './RoutineQueueWorker';
import { startRoutineCheck } from './testing/startRoutineCheck';

// After its start, the app requests from the cloud which slots its lamps use, and compares them with its own routines. A
// routine has the same number as its slot.

let home: TestHome;
let lamp: TestDevice;
/** Corrects the slots in which the check has found a difference. */
let worker: RoutineQueueWorker;
beforeEach(() => {
  home = openTestHome();
  worker = new RoutineQueueWorker();
  lamp = home.addDevice('lamp', { cloudDeviceId: 'cloud-lamp' });
});
afterEach(() => {
  worker.stop();
  home.close();
});

it('the slots are requested for all connected lamps that are registered in the cloud', async () => {
  home.addDevice('unregistered');
  home.connect(home.addDevice('away', { cloudDeviceId: 'cloud-away' }), { status: 'offline' });

  const requestSlots = startRoutineCheck(lamp);
  await home.pass(30_000);

  expect(requestSlots).toHaveBeenCalledExactlyOnceWith([
    { id: 'cloud-lamp', firstCommand: { type: 'routine', action: 'list' } },
  ]);
});

it('a lamp gets a routine even if the cloud has no useful answer for other lamps', async () => {
  home.addDevice('silent', { cloudDeviceId: 'cloud-silent' });
  storeInApp(201, ['lamp', 'silent']);

  startRoutineCheck(lamp, [
    { deviceId: 'cloud-silent' }, // This lamp has not answered the cloud.
    { deviceId: 'cloud-unknown', routines: [] }, // The app doesn't have this lamp.
  ]);
  await home.pass(30_000);

  expect(lamp.stored).toEqual({ 201: wakeupRoutineCommands() });
});

// The app stores the differences that it finds in a queue, which is kept if the app is closed.
it('a lamp is also corrected if the differences are already in the queue', async () => {
  const removed = 205;
  const added = 206;
  lamp.fillSlot(removed, wakeupRoutineCommands());
  storeInApp(added, ['lamp']);
  queueInEarlierRun(removed, added);

  startRoutineCheck(lamp);
  await home.pass(30_000);

  expect(lamp.stored).toEqual({ [added]: wakeupRoutineCommands() });
});

describe('while the app can’t read from the cloud what other phones have changed', () => {
  beforeEach(() => {
    vi.mocked(cloudService.syncDataFromCloud).mockRejectedValue(new Error('offline'));
  });

  it('a routine that this phone has removed stays on its lamp, and is deleted afterwards', async () => {
    const removed = 202;
    lamp.fillSlot(removed, wakeupRoutineCommands());
    queueInEarlierRun(removed);

    startRoutineCheck(lamp);
    await home.pass(60_000);
    expect(lamp.stored).toEqual({ [removed]: wakeupRoutineCommands() });

    vi.mocked(cloudService.syncDataFromCloud).mockResolvedValue({ configuration: {}, routines: [] });
    await home.pass(60_000);
    expect(lamp.stored).toEqual({});
  });

  it('a lamp keeps the routine with which another phone has replaced an older one', async () => {
    const older = 201;
    const newer = 203;
    storeInApp(older, ['lamp']); // This phone doesn't know the newer one yet.
    lamp.fillSlot(newer, wakeupRoutineCommands());

    startRoutineCheck(lamp);
    await home.pass(60_000);
    expect(lamp.stored).toEqual({ [newer]: wakeupRoutineCommands() });

    const routines = [createWakeupRoutine(['lamp'], { id: newer })];
    vi.mocked(cloudService.syncDataFromCloud).mockResolvedValue({ configuration: {}, routines });
    await home.pass(60_000);
    expect(lamp.stored).toEqual({ [newer]: wakeupRoutineCommands() });
  });
});

/** Adds a routine to the app without sending it to its lamps. */
function storeInApp(id: number, lamps: string[]): void {
  home.store.dispatch(routineActions.addRoutine(createWakeupRoutine(lamps, { id })));
}

/** Notes slots that an earlier run of the app hasn't updated yet. */
function queueInEarlierRun(...slots: number[]): void {
  home.store.dispatch(deviceActions.updateDevice({ localDeviceId: 'lamp', routinesRequireUpdate: slots }));
}
