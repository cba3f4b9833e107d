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

it.each<[string, SlotList]>([
  ['another lamp hasn’t answered the cloud', { deviceId: 'cloud-silent' }],
  ['the cloud lists a lamp that the app doesn’t have', { deviceId: 'cloud-unknown', routines: [] }],
])('a lamp gets a routine that it lacks, even if %s', async (_, otherLamp) => {
  home.addDevice('silent', { cloudDeviceId: 'cloud-silent' });
  home.store.dispatch(routineActions.addRoutine(createWakeupRoutine(['lamp'], { id: 201 })));

  await checkAndCorrect(otherLamp, listSlots(lamp));

  expect(lamp.stored).toEqual({ 201: wakeupRoutineCommands() });
});

it('a lamp that already has its routine gets no commands', async () => {
  home.store.dispatch(routineActions.addRoutine(createWakeupRoutine(['lamp'], { id: 201 })));
  lamp.fillSlot(201, wakeupRoutineCommands());

  await checkAndCorrect(listSlots(lamp));

  expect(lamp.received).toEqual([]);
});

it('a lamp loses routines that were removed, switched off or moved to another lamp', async () => {
  fillSlots(lamp, 201, 202, 203, 204);
  const routines = {
    201: createWakeupRoutine(['lamp'], { id: 201 }),
    202: createWakeupRoutine(['lamp'], { id: 202, isEnabled: false }),
    203: createWakeupRoutine(['other-lamp'], { id: 203 }),
    // The routine 204 was removed.
  };
  home.store.dispatch(routineActions.setRoutines(routines));

  await checkAndCorrect(listSlots(lamp));

  expect(getSlots(lamp)).toEqual([201]);
});

it('a lamp loses timers that have ended, but keeps running ones', async () => {
  fillSlots(lamp, 5, 6);
  const running = { runningUntil: Date.now() + 60_000, savedDevices: ['lamp'] };
  const ended = { runningUntil: 0, savedDevices: ['lamp'] };
  const timers = { 5: createTeaTimer([], { id: 5, ...running }), 6: createTeaTimer([], { id: 6, ...ended }) };
  home.store.dispatch(timerActions.setTimers(timers));

  await checkAndCorrect(listSlots(lamp));

  expect(getSlots(lamp)).toEqual([5]);
});

it('a lamp keeps its scene, which is in slot 0', async () => {
  fillSlots(lamp, 0);

  await checkAndCorrect(listSlots(lamp));

  expect(getSlots(lamp)).toEqual([0]);
  expect(readQueue('lamp')).toEqual([]); // nor will it be deleted later
});

it('a lamp keeps a routine that only newer apps can read', async () => {
  fillSlots(lamp, 208);
  // The app keeps a routine from the cloud aside if its tasks are in an unknown format.
  const account = 'token';
  keepLeftOut(account, readSettingsPart(account, { routines: [{ id: 208, tasks: 'unknown format' }] }));

  await checkAndCorrect(listSlots(lamp));

  expect(getSlots(lamp)).toEqual([208]);
  expect(readQueue('lamp')).toEqual([]); // nor will it be deleted later
});

// Only newer apps know sprinklers, and may have added one to any routine. This app can't see that.
it('a device of an unknown type only loses routines that were removed from the app', async () => {
  const sprinkler = home.addDevice('sprinkler', {
    cloudDeviceId: 'cloud-sprinkler',
    productId: '@tovra.garden.sprinkler',
  });
  fillSlots(sprinkler, 201, 202);
  home.store.dispatch(routineActions.addRoutine(createWakeupRoutine(['lamp'], { id: 201 }))); // doesn't list the sprinkler
  // The routine 202 was removed.

  await checkAndCorrect(listSlots(sprinkler));

  expect(getSlots(sprinkler)).toEqual([201]);
});

// The other phone sends its routines to the lamp at once, even if it can't reach the cloud yet.
describe('a lamp keeps a routine that another phone has sent to it,', () => {
  it('even if the cloud gets it five seconds after the check', async () => {
    fillSlots(lamp, 201);

    const done = check(listSlots(lamp));
    await home.pass(5000);
    home.replaceSettingsInCloud({ routines: [createWakeupRoutine(['lamp'], { id: 201 })] });
    await home.pass(60_000);
    await done;

    expect(getSlots(lamp)).toEqual([201]);
  });

  it('and doesn’t get back the routine that it replaced while the cloud was down', async () => {
    home.store.dispatch(routineActions.addRoutine(createWakeupRoutine(['lamp'], { id: 201 })));
    fillSlots(lamp, 202); // The other phone has replaced 201 with 202.
    home.breakCloud();

    const done = check(listSlots(lamp));
    await home.pass(60_000);
    expect(getSlots(lamp)).toEqual([202]);

    home.replaceSettingsInCloud({ routines: [createWakeupRoutine(['lamp'], { id: 202 })] });
    await home.pass(60_000);
    await done;
    expect(getSlots(lamp)).toEqual([202]);
  });
});

/** What the cloud knows about a lamp. Without an answer of the lamp, `routines` is missing. */
type SlotList = { deviceId: string; routines?: { id: number }[] };

function listSlots({ device, slots }: TestDevice): SlotList {
  const { routines } = slots.handle({ action: 'list' }) as { routines: { id: number }[] };
  return { deviceId: device.cloudDeviceId!, routines };
}

/** Starts the check. The cloud responds with these lists. */
function check(...firstCommandResponse: SlotList[]): Promise<void> {
  return checkRoutines(async () => ({ firstCommandResponse }), new AbortController().signal);
}

/** Does the check, and lets the app correct the lamps. */
async function checkAndCorrect(...lists: SlotList[]): Promise<void> {
  await Promise.all([check(...lists), home.pass(30_000)]);
}

function fillSlots(device: TestDevice, ...slots: number[]): void {
  for (const slot of slots) device.fillSlot(slot, SWITCH_ON);
}

function getSlots(device: TestDevice): number[] {
  return Object.keys(device.stored).map(Number);
}
