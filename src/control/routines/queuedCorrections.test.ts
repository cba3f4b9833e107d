import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { cloudService } from '#/communication/cloud/api/cloudService';
import { homeSync } from '#/communication/cloud/sync/sharedLists';
import { deviceActions } from '#/devices/devicesSlice';
import { type Routine, routineActions } from '#/devices/schedules/routinesSlice';
import { openTestHome, type TestDevice, type TestHome } from '../testing/openTestHome';
import { createWakeupRoutine, wakeupRoutineCommands } from '../testing/schedules';
import { RoutineQueueWorker } from './RoutineQueueWorker';
import { startRoutineCheck } from './testing/startRoutineCheck';

// When the app starts, it corrects the routines on its lamps. What it couldn't correct before it was closed is still in
// a queue. Lamps store the routine 201 in slot 201.

let home: TestHome;
let lamp: TestDevice;
let worker: RoutineQueueWorker;
beforeEach(() => {
  home = openTestHome();
  lamp = home.addDevice('lamp', { cloudDeviceId: 'cloud-lamp' });
});
afterEach(() => {
  worker.stop();
  home.close();
});

/** Starts the check for wrong slots, and the worker that corrects the slots in the queue. */
function startApp(): void {
  worker = new RoutineQueueWorker();
  startRoutineCheck(lamp);
}

it('a lamp gets the new version of a routine that is in the queue', async () => {
  lamp.fillSlot(201, wakeupRoutineCommands({ hour: 6 }));
  addToApp(createWakeupRoutine(['lamp'], { id: 201, hour: 9 }));
  addToQueue(201);

  startApp();
  await home.pass(30_000);

  expect(lamp.stored).toEqual({ 201: wakeupRoutineCommands({ hour: 9 }) });
});

it('a lamp loses a routine that is in the queue, but no longer in the app', async () => {
  lamp.fillSlot(201, wakeupRoutineCommands());
  addToQueue(201);

  startApp();
  await home.pass(10_000);

  expect(lamp.stored).toEqual({});
});

it('a lamp loses a routine only after the cloud has confirmed its removal', async () => {
  lamp.fillSlot(201, wakeupRoutineCommands());
  addToQueue(201);

  breakCloud();
  startApp();
  await home.pass(60_000);
  expect(lamp.stored).toEqual({ 201: wakeupRoutineCommands() });

  letCloudReturn({ routines: [] });
  await home.pass(60_000);
  expect(lamp.stored).toEqual({});
});

describe('after another phone has replaced a routine,', () => {
  beforeEach(async () => {
    addToApp(createWakeupRoutine(['lamp'], { id: 201 })); // the old one
    lamp.fillSlot(202, wakeupRoutineCommands()); // the new one, from the other phone
    breakCloud();
    startApp();
    await home.pass(60_000);
  });

  it('the lamp doesn’t get the old one back while the cloud is down', () => {
    expect(lamp.stored).toEqual({ 202: wakeupRoutineCommands() });
  });

  it('the lamp still has only the new one when the cloud is back', async () => {
    letCloudReturn({ routines: [createWakeupRoutine(['lamp'], { id: 202 })] });
    await home.pass(60_000);

    expect(lamp.stored).toEqual({ 202: wakeupRoutineCommands() });
  });
});

it('a lamp keeps a routine that another phone saves in the cloud during the check', async () => {
  await letAppRead({ routines: [] });
  lamp.fillSlot(201, wakeupRoutineCommands()); // by the other phone

  startApp();
  await home.pass(5000);
  letCloudReturn({ routines: [createWakeupRoutine(['lamp'], { id: 201 })] });
  await home.pass(60_000);

  expect(lamp.stored).toEqual({ 201: wakeupRoutineCommands() });
});

/** Adds a routine to the app without sending it to its lamps. */
function addToApp(routine: Routine): void {
  home.store.dispatch(routineActions.addRoutine(routine));
}

function addToQueue(slot: number): void {
  const update = { localDeviceId: 'lamp', routinesRequireUpdate: [slot] };
  home.store.dispatch(deviceActions.updateDevice(update));
}

/** Keeps the app from reading the changes of other phones. */
function breakCloud(): void {
  vi.mocked(cloudService.syncDataFromCloud).mockRejectedValue(new Error('offline'));
}

function letCloudReturn(settings: { routines: Routine[] }): void {
  vi.mocked(cloudService.syncDataFromCloud).mockResolvedValue({ configuration: {}, ...settings });
}

async function letAppRead(settings: { routines: Routine[] }): Promise<void> {
  letCloudReturn(settings);
  await homeSync.run();
}
