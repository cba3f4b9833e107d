import { beforeEach, expect, it } from 'vitest';
import type { Routine } from '#/devices/schedules/routinesSlice';
import type { TestDevice } from '../testing/openTestHome';
import { createWakeupRoutine, lampTask, wakeupRoutineCommands } from '../testing/schedules';
import { queueCheck, readQueue } from './slotQueue';
import { changeWithoutSaving } from './testing/changeWithoutSaving';
import { openRoutineHome, type RoutineHome } from './testing/openRoutineHome';
import { createRoutine, editRoutine, removeRoutine } from './testing/userRoutines';

// Lamps store routines themselves. If the user removes a routine while its lamp is out of reach, the app deletes it from
// the lamp later. After a restart, the app reads the cloud first, because another phone may have added the routine again.
//
// Each test begins with a lamp out of reach that has the routine 201 in slot 201.

const ONE_MINUTE = 60_000;
const WAKEUP = wakeupRoutineCommands();

let home: RoutineHome;
let lamp: TestDevice;
let routine: Routine;
beforeEach(async () => {
  home = openRoutineHome();
  lamp = home.addDevice('lamp');
  routine = createRoutine(createWakeupRoutine(['lamp'], { id: 201 }));
  await home.untilAnswered();
  expect(lamp.stored).toEqual({ 201: WAKEUP });
  home.setConnection('lamp', { status: 'unreachable' });
});

it.each([
  ['the cloud is down', () => home.breakCloud()],
  ['the app has been restarted', () => home.restartRoutineWorker()],
])(
  'a lamp that comes back loses a removed routine within three seconds, even if %s',
  async (_, interfere) => {
    removeRoutine(routine);
    interfere();
    await home.pass(ONE_MINUTE);

    home.setConnection('lamp');
    await home.pass(3000);

    expect(lamp.stored).toEqual({});
  },
);

// No other phone can have added the routine again, because none knows that it was removed.
it('while the cloud is down, a restarted app still deletes a routine from its lamp if the removal wasn’t saved yet', async () => {
  home.breakCloud();
  changeWithoutSaving(() => removeRoutine(routine));
  home.restartRoutineWorker();

  home.setConnection('lamp');
  await home.pass(3000);

  expect(lamp.stored).toEqual({});
});

it('a lamp that comes back loses a removed routine even if a check of that routine was already waiting for the cloud', async () => {
  home.breakCloud();
  home.setConnection('lamp');
  queueCheck('lamp', 201); // The check needs the cloud.
  await home.pass(ONE_MINUTE);
  expect(lamp.stored).toEqual({ 201: WAKEUP });

  home.setConnection('lamp', { status: 'unreachable' });
  removeRoutine(routine);
  await home.pass(ONE_MINUTE);

  home.setConnection('lamp');
  await home.pass(3000);

  expect(lamp.stored).toEqual({});
  expect(readQueue('lamp')).toEqual([]);
});

it('a restarted app deletes a removed routine from its lamp only when it can read the cloud', async () => {
  removeRoutine(routine);
  home.breakCloud();
  home.restartRoutineWorker();

  home.setConnection('lamp');
  await home.pass(ONE_MINUTE);
  expect(lamp.stored).toEqual({ 201: WAKEUP });

  home.replaceSettingsInCloud({ routines: [] }); // No phone has added it again.
  await home.pass(ONE_MINUTE);
  expect(lamp.stored).toEqual({});
});

it('a removed routine leaves the queue even if the lamp no longer has it', async () => {
  removeRoutine(routine);
  expect(readQueue('lamp')).toEqual([201]);

  lamp.clearSlot(201);
  home.setConnection('lamp');
  await home.untilUpdated();

  // The queue, and the time of its last change.
  expect(home.record('lamp')).toMatchObject({
    routinesRequireUpdate: [],
    routinesRequireUpdateSince: undefined,
  });
});

it('a lamp loses a removed routine even if the user creates it again for a moment while the lamp deletes it', async () => {
  removeRoutine(routine);
  lamp.onNext('delete', () => {
    const newRoutine = createRoutine(createWakeupRoutine(['lamp'], { id: 201 }));
    const moved = editRoutine(newRoutine, { tasks: [lampTask(['other'])] });
    removeRoutine(moved);
  });

  home.setConnection('lamp');
  await home.pass(30_000);

  expect(lamp.stored).toEqual({});
});
