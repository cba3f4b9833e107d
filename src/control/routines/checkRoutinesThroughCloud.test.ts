/*
 * Runs `checkRoutines` together with a real queue worker, so the tests judge what reaches the lamp
 * and not what is queued. Each test hands `checkAndCorrect` its own cloud answer, lets time pass,
 * and then looks at the commands or slots of the lamp.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import type { CloudApi } from '#/communication/cloud/api/createCloudApi';
import { routineActions } from '#/devices/schedules/routinesSlice';
import { openTestHome, type TestDevice, type TestHome } from '../testing/openTestHome';
import { createWakeupRoutine, wakeupRoutineCommands } from '../testing/schedules';
import { checkRoutines } from './checkRoutines';
import { RoutineQueueWorker } from './RoutineQueueWorker';

// When the app starts, it asks the cloud which routines its lamps have. Then it sends them those that are missing.

let home: TestHome;
let lamp: TestDevice;
let worker: RoutineQueueWorker;
beforeEach(() => {
  home = openTestHome();
  worker = new RoutineQueueWorker(); // sends routines to lamps
  lamp = home.addDevice('lamp', { cloudDeviceId: 'cloud-lamp' });
});
afterEach(() => {
  worker.stop();
  home.close();
});

/** Runs the check, and gives the app half a minute to send what is missing. */
async function checkAndCorrect(askCloud: CloudApi['sendBatchCommand']): Promise<void> {
  // Not awaited yet, so that time can pass while the check runs. It would sleep before removing
  // surplus routines, for example.
  const check = checkRoutines(askCloud, new AbortController().signal);
  await home.pass(30_000);
  await check;
}

it('the cloud is only asked about connected lamps that it knows', async () => {
  home.addDevice('unknown to the cloud');
  const offlineLamp = home.addDevice('offline', { cloudDeviceId: 'cloud-offline' });
  // This lamp has a cloud id but no connection, and the one before has no cloud id. Each fails one
  // condition, which leaves `cloud-lamp`.
  home.connect(offlineLamp, { status: 'offline' });

  const askCloud = vi.fn(async () => undefined);
  await checkAndCorrect(askCloud);

  expect(askCloud).toHaveBeenCalledExactlyOnceWith([
    { id: 'cloud-lamp', firstCommand: { type: 'routine', action: 'list' } },
  ]);
});

it('a lamp that already has its routine gets no commands', async () => {
  addRoutineToApp({ id: 201 });
  lamp.fillSlot(201, wakeupRoutineCommands());

  // The check compares ids and not commands: 201 is among the used slots, so it isn't missing.
  const lampAnswer = { deviceId: 'cloud-lamp', routines: [{ id: 201 }] };
  await checkAndCorrect(async () => ({ firstCommandResponse: [lampAnswer] }));

  expect(lamp.received).toEqual([]);
});

it('a lamp gets its routine even if another lamp hasn’t answered the cloud', async () => {
  home.addDevice('silent', { cloudDeviceId: 'cloud-silent' });
  addRoutineToApp({ id: 201 });

  // Without `routines`, the answer is skipped. The empty list below means something else: the lamp
  // has answered and uses no slots, so 201 is missing there.
  const silentAnswer = { deviceId: 'cloud-silent' };
  const lampAnswer = { deviceId: 'cloud-lamp', routines: [] };
  await checkAndCorrect(async () => ({ firstCommandResponse: [silentAnswer, lampAnswer] }));

  expect(lamp.stored).toEqual({ 201: wakeupRoutineCommands() });
});

it('a lamp gets its routine even if the cloud also lists a lamp that the app doesn’t have', async () => {
  addRoutineToApp({ id: 201 });

  // No device in the app has this id, so the check drops the entry and goes on to the next one.
  const unknownLamp = { deviceId: 'cloud-unknown', routines: [] };
  const lampAnswer = { deviceId: 'cloud-lamp', routines: [] };
  await checkAndCorrect(async () => ({ firstCommandResponse: [unknownLamp, lampAnswer] }));

  expect(lamp.stored).toEqual({ 201: wakeupRoutineCommands() });
});

/** Adds a routine of the lamp to the app without sending it to the lamp. */
function addRoutineToApp({ id }: { id: number }): void {
  home.store.dispatch(routineActions.addRoutine(createWakeupRoutine(['lamp'], { id })));
}
