import { beforeEach, describe, expect, it, vi } from 'vitest';
import { keepLeftOut, readSettingsPart } from '#/communication/cloud/document/settingsRecords';
import { routineActions } from '#/devices/schedules/routinesSlice';
import { timerActions } from '#/devices/schedules/timersSlice';
import type { TestDevice } from '../testing/openTestHome';
import { createTeaTimer, createWakeupRoutine, SWITCH_ON, wakeupRoutineCommands } from '../testing/schedules';
import { checkRoutines } from './checkRoutines';
import { readQueue } from './slotQueue';
import { openRoutineHome, type RoutineHome } from './testing/openRoutineHome';

// After its start, the app asks the cloud which slots its lamps use, compares them with its own routines and timers, and
// corrects the lamps. A routine or timer has the same number as its slot.

let home: RoutineHome;
let lamp: TestDevice;
beforeEach(() => {
  home = openRoutineHome();
  lamp = home.addDevice('lamp', { cloudDeviceId: 'cloud-lamp' });
});

it('the cloud is only asked about connected lamps that it knows', async () => {
  home.addDevice('unknown to the cloud');
  home.addDevice('offline', { cloudDeviceId: 'cloud-offline' });
  home.setConnection('offline', { status: 'offline' });

  const askCloud = vi.fn(async () => undefined);
  await checkRoutines(askCloud, new AbortController().signal);

  expect(askCloud).toHaveBeenCalledExactlyOnceWith([
    { id: 'cloud-lamp', firstCommand: { type: 'routine', action: 'list' } },
  ]);
});

it.each<[string, OtherSlots]>([
  ['another lamp hasn’t answered the cloud', { deviceId: 'cloud-silent' }],
  ['the cloud lists a lamp that the app doesn’t have', { deviceId: 'cloud-unknown', routines: [] }],
])('a lamp gets a routine that it lacks, even if %s', async (_, otherLamp) => {
  home.addDevice('silent', { cloudDeviceId: 'cloud-silent' });
  home.store.dispatch(routineActions.addRoutine(createWakeupRoutine(['lamp'], { id: 201 })));

  await checkAndCorrect(lamp, otherLamp);

  expect(lamp.stored).toEqual({ 201: wakeupRoutineCommands() });
});

it('a lamp that already has its routine gets no commands', async () => {
  home.store.dispatch(routineActions.addRoutine(createWakeupRoutine(['lamp'], { id: 201 })));
  lamp.fillSlot(201, wakeupRoutineCommands());

  await checkAndCorrect(lamp);

  expect(lamp.received).toEqual([]);
});

it('a lamp loses routines that were removed, switched off or moved to another lamp', async () => {
  for (const slot of [201, 202, 203, 204]) lamp.fillSlot(slot, SWITCH_ON);
  const routines = {
    201: createWakeupRoutine(['lamp'], { id: 201 }),
    202: createWakeupRoutine(['lamp'], { id: 202, isEnabled: false }),
    203: createWakeupRoutine(['other-lamp'], { id: 203 }),
    // The routine 204 was removed.
  };
  home.store.dispatch(routineActions.setRoutines(routines));

  await checkAndCorrect(lamp);

  expect(lamp.stored).toEqual({ 201: SWITCH_ON });
});

it('a lamp loses timers that have ended, but keeps running ones', async () => {
  for (const slot of [5, 6]) lamp.fillSlot(slot, SWITCH_ON);
  const running = { runningUntil: Date.now() + 60_000, savedDevices: ['lamp'] };
  const ended = { runningUntil: 0, savedDevices: ['lamp'] };
  const timers = { 5: createTeaTimer([], { id: 5, ...running }), 6: createTeaTimer([], { id: 6, ...ended }) };
  home.store.dispatch(timerActions.setTimers(timers));

  await checkAndCorrect(lamp);

  expect(lamp.stored).toEqual({ 5: SWITCH_ON });
});

it('a lamp keeps its scene, which is in slot 0', async () => {
  lamp.fillSlot(0, SWITCH_ON);

  await checkAndCorrect(lamp);

  expect(lamp.stored).toEqual({ 0: SWITCH_ON });
  expect(readQueue('lamp')).toEqual([]); // nor will it be deleted later
});

it('a lamp keeps a routine that only newer apps can read', async () => {
  lamp.fillSlot(208, SWITCH_ON);
  // The app keeps a routine from the cloud aside if its tasks are in an unknown format.
  const account = 'token';
  keepLeftOut(account, readSettingsPart(account, { routines: [{ id: 208, tasks: 'unknown format' }] }));

  await checkAndCorrect(lamp);

  expect(lamp.stored).toEqual({ 208: SWITCH_ON });
  expect(readQueue('lamp')).toEqual([]); // nor will it be deleted later
});

// Only newer apps know sprinklers, and may have added one to any routine. This app can't see that.
it('a device of an unknown type only loses routines that were removed from the app', async () => {
  const sprinkler = home.addDevice('sprinkler', {
    cloudDeviceId: 'cloud-sprinkler',
    productId: '@tovra.garden.sprinkler',
  });
  for (const slot of [201, 202]) sprinkler.fillSlot(slot, SWITCH_ON);
  home.store.dispatch(routineActions.addRoutine(createWakeupRoutine(['lamp'], { id: 201 }))); // doesn't list the sprinkler
  // The routine 202 was removed.

  await checkAndCorrect(sprinkler);

  expect(sprinkler.stored).toEqual({ 201: SWITCH_ON });
});

// The other phone sends its routines to the lamp at once, even if it can't reach the cloud yet.
describe('a lamp keeps a routine that another phone has sent to it,', () => {
  it('even if the cloud gets it five seconds after the check', async () => {
    lamp.fillSlot(201, SWITCH_ON);

    const done = check(lamp);
    await home.pass(5000);
    home.replaceSettingsInCloud({ routines: [createWakeupRoutine(['lamp'], { id: 201 })] });
    await home.pass(60_000);
    await done;

    expect(lamp.stored).toEqual({ 201: SWITCH_ON });
  });

  it('and doesn’t get back the routine that it replaced while the cloud was down', async () => {
    home.store.dispatch(routineActions.addRoutine(createWakeupRoutine(['lamp'], { id: 201 })));
    lamp.fillSlot(202, SWITCH_ON); // The other phone has replaced 201 with 202.
    home.breakCloud();

    const done = check(lamp);
    await home.pass(60_000);
    expect(lamp.stored).toEqual({ 202: SWITCH_ON });

    home.replaceSettingsInCloud({ routines: [createWakeupRoutine(['lamp'], { id: 202 })] });
    await home.pass(60_000);
    await done;
    expect(lamp.stored).toEqual({ 202: SWITCH_ON });
  });
});

// Only the cloud knows which routines were removed, and which timers are running.
it('a lamp loses a removed routine, but no running timer, once the cloud can be reached again', async () => {
  for (const slot of [5, 201]) lamp.fillSlot(slot, SWITCH_ON);
  home.breakCloud();

  const done = check(lamp);
  await home.pass(60_000);
  expect(lamp.stored).toEqual({ 5: SWITCH_ON, 201: SWITCH_ON });

  const running = { runningUntil: Date.now() + 600_000, savedDevices: ['lamp'] };
  home.replaceSettingsInCloud({ timers: [createTeaTimer([], { id: 5, ...running })] });
  await home.pass(60_000);
  await done;

  expect(lamp.stored).toEqual({ 5: SWITCH_ON });
});

/** The slots of another device, as the cloud lists them. If the device hasn't answered, `routines` is missing. */
type OtherSlots = { deviceId: string; routines?: [] };

/** Starts the check. The cloud lists the slots of this device, and before that those of others. */
function check({ device, slots }: TestDevice, ...others: OtherSlots[]): Promise<void> {
  const list = slots.handle({ action: 'list' }); // The list also contains the free slots, with the id -1.
  const firstCommandResponse = [...others, { deviceId: device.cloudDeviceId!, ...list }];
  return checkRoutines(async () => ({ firstCommandResponse }), new AbortController().signal);
}

/** Does the check, and gives the app time to correct the device. */
async function checkAndCorrect(device: TestDevice, ...others: OtherSlots[]): Promise<void> {
  await Promise.all([check(device, ...others), home.pass(30_000)]);
}
