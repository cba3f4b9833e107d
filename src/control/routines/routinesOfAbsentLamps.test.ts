import { afterEach, beforeEach, describe, expect, it } from 'vitest';
import type { Routine } from '#/devices/schedules/routinesSlice';
import { openTestHome, type TestDevice, type TestHome } from '../testing/openTestHome';
import { createWakeupRoutine, wakeupRoutineCommands } from '../testing/schedules';
import { queueCheck, readQueue } from './slotQueue';
import { createRoutine, editRoutine, noteUnsaved, removeRoutine } from './testing/userRoutines';

// This file is about lamps that were out of reach. Lamps that are in reach, but fail, are in `routinesOfFailingLamps`.
//
// If the user changes a routine while its lamp is out of reach, the change is queued, and the lamp gets it later. The
// cloud contains the routines of all phones, so the app reads it first if another phone may have changed the routine.

const ONE_MINUTE = 60_000;
const SIX_O_CLOCK = { 201: wakeupRoutineCommands({ hour: 6 }) };

let home: TestHome;
let lamp: TestDevice;
let routine: Routine;
beforeEach(async () => {
  home = openTestHome();
  home.startRoutineWorker();
  lamp = home.addDevice('lamp');
  routine = createRoutine(createWakeupRoutine(['lamp'], { id: 201, hour: 6 }));
  await home.untilAnswered();
  expect(lamp.stored).toEqual(SIX_O_CLOCK);
});
afterEach(() => home.close());

const restartApp = () => home.startRoutineWorker();

it('a lamp that comes back gets the new time of a routine within three seconds', async () => {
  home.connect(lamp, { status: 'unreachable' });
  editRoutine(routine, { hour: 9 });
  await home.pass(ONE_MINUTE);
  expect(lamp.stored).toEqual(SIX_O_CLOCK);
  expect(readQueue('lamp')).toEqual([201]);
  lamp.takeCommands();

  home.connect(lamp);
  await home.pass(3000);

  expect(lamp.takeCommands()).toEqual(['list', 'delete 201', 'put 201']);
  expect(lamp.stored).toEqual({ 201: wakeupRoutineCommands({ hour: 9 }) });
  expect(readQueue('lamp')).toEqual([]);
});

describe('after a restart of the app, a lamp that comes back', () => {
  beforeEach(() => home.connect(lamp, { status: 'unreachable' }));

  it('gets the new time of a routine', async () => {
    editRoutine(routine, { hour: 9 });
    restartApp();

    home.connect(lamp);
    await home.pass(5000);

    expect(lamp.stored).toEqual({ 201: wakeupRoutineCommands({ hour: 9 }) });
  });

  it('loses a removed routine', async () => {
    removeRoutine(routine);
    restartApp();

    home.connect(lamp);
    await home.pass(5000);

    expect(lamp.stored).toEqual({});
  });

  it('keeps a removed routine until the app has read the cloud, as another phone may have added it again', async () => {
    removeRoutine(routine);
    home.breakCloud();
    restartApp();

    home.connect(lamp);
    await home.pass(ONE_MINUTE);
    expect(lamp.stored).toEqual(SIX_O_CLOCK);

    home.replaceSettingsInCloud({ routines: [] }); // No phone has added it again.
    await home.pass(ONE_MINUTE);
    expect(lamp.stored).toEqual({});
  });

  it('loses a removed routine without the cloud if no other phone can know of the removal', async () => {
    removeRoutine(routine);
    noteUnsaved(routine, 'removed');
    home.breakCloud();
    restartApp();

    home.connect(lamp);
    await home.pass(5000);

    expect(lamp.stored).toEqual({});
  });
});

describe('while the cloud is down, a lamp that comes back loses a removed routine', () => {
  async function removeRoutineWhileLampIsAway(): Promise<void> {
    home.connect(lamp, { status: 'unreachable' });
    removeRoutine(routine);
    await home.pass(ONE_MINUTE);
    home.connect(lamp);
    await home.pass(3000);
  }

  it('if the app hasn’t been restarted since', async () => {
    home.breakCloud();
    await removeRoutineWhileLampIsAway();

    expect(lamp.stored).toEqual({});
    expect(readQueue('lamp')).toEqual([]);
  });

  it('even if an earlier check of the routine is still waiting for the cloud', async () => {
    home.breakCloud();
    queueCheck('lamp', 201);
    await home.pass(ONE_MINUTE);
    await removeRoutineWhileLampIsAway();

    expect(lamp.stored).toEqual({});
    expect(readQueue('lamp')).toEqual([]);
  });
});
