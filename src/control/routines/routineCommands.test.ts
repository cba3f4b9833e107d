import { beforeEach, describe, expect, it } from 'vitest';
import { useDeviceStateStore } from '#/communication/connections/deviceStateStore';
import { ProductIds } from '#/core/productIds';
import { effectActions } from '#/devices/effects/effectsSlice';
import { routineActions } from '#/devices/schedules/routinesSlice';
import type { TestDevice } from '../testing/openTestHome';
import { createWakeupRoutine, lampTask, purifierTask, wakeupRoutineCommands } from '../testing/schedules';
import { queueCheck, readQueue } from './slotQueue';
import { openRoutineHome, type RoutineHome } from './testing/openRoutineHome';
import { createRoutine, editRoutine, switchOffRoutine } from './testing/userRoutines';

// Devices store routines in slots, and run them without the app. When the user changes a routine, its devices get the
// change at once. Changes that a device can't get at once are queued, see `RoutineQueueWorker.test.ts`. The wakeup routine
// belongs in slot 201.

const WEEKDAYS_AT_6_30 = 'C 30 6 * * 0,1,2,3,4;';
const SWITCH_PURIFIER_OFF = 'rm 0 0;';

let home: RoutineHome;
let lamp: TestDevice;
beforeEach(() => {
  home = openRoutineHome();
  lamp = home.addDevice('lamp');
});

describe('a routine', () => {
  // For every day, newer lamps get a star, and lamps of the first generation get a list of all days.
  it('reaches its lamp at once, in the format for newer lamps', async () => {
    createRoutine(createWakeupRoutine(['lamp'], { dayOfWeek: [1, 2, 3, 4, 5, 6, 7] }));
    await home.untilAnswered();

    expect(lamp.stored).toEqual({ 201: 'C 30 6 * * *;s 1;gbr 127 500;p 500;' });
    expect(readQueue('lamp')).toEqual([]);
  });

  it('is deleted from its lamp at once when it is switched off', async () => {
    const routine = createRoutine(createWakeupRoutine(['lamp']));
    await home.untilAnswered();

    switchOffRoutine(routine);
    await home.untilAnswered();

    expect(lamp.stored).toEqual({});
  });

  it('is replaced, added or deleted on each lamp when it is edited', async () => {
    const kept = home.addDevice('kept');
    const added = home.addDevice('added');
    const removed = home.addDevice('removed');
    const routine = createRoutine(createWakeupRoutine(['kept', 'removed'], { hour: 6 }));
    await home.untilAnswered();
    kept.takeCommands();

    editRoutine(routine, { hour: 7, tasks: [lampTask(['kept', 'added'])] });
    await home.untilAnswered();

    // The old version makes room for the new one. Then the app checks what the lamp has stored.
    expect(kept.takeCommands()).toEqual(['delete 201', 'put 201', 'list']);
    expect(kept.stored).toEqual({ 201: wakeupRoutineCommands('07:30') });
    expect(added.stored).toEqual({ 201: wakeupRoutineCommands('07:30') });
    expect(removed.stored).toEqual({});
  });

  it('is queued if its lamp takes longer than a second to answer', async () => {
    lamp.ignore();

    createRoutine(createWakeupRoutine(['lamp'], { id: 201 }));
    await home.pass(1500);

    expect(readQueue('lamp')).toEqual([201]);
  });
});

describe('a routine for a lamp and an air purifier', () => {
  let purifier: TestDevice;
  beforeEach(() => {
    purifier = home.addDevice('purifier', { productId: ProductIds.AIR_PUVRA });
  });

  it('sends a task for lamps only to the lamp, even if it was queued for the purifier', async () => {
    home.setConnection('purifier', { status: 'unreachable' });
    createRoutine(createWakeupRoutine(['lamp', 'purifier'], { id: 201 })); // its only task is for lamps
    expect(readQueue('purifier')).toEqual([201]);

    home.setConnection('purifier');
    await home.untilUpdated();

    expect(lamp.stored).toEqual({ 201: wakeupRoutineCommands() });
    expect(purifier.stored).toEqual({});
    expect(readQueue('purifier')).toEqual([]);
  });

  it('sends the purifier its own task', async () => {
    const routine = createRoutine(createWakeupRoutine(['lamp', 'purifier'], { hour: 6, minute: 30 }));
    await home.untilAnswered();

    const switchPurifierOff = purifierTask(['purifier'], { power: false });
    editRoutine(routine, { tasks: [...routine.tasks, switchPurifierOff] });
    await home.untilUpdated();

    expect(purifier.stored).toEqual({ 201: WEEKDAYS_AT_6_30 + SWITCH_PURIFIER_OFF });
  });
});

it('an air purifier that gets a new version of its routine during a run still switches itself off', async () => {
  const purifier = home.addDevice('purifier', { productId: ProductIds.AIR_PUVRA });
  const SLEEP_MODE = 6;
  const run = { runningModeActive: true, runningMode: SLEEP_MODE, duration: 60, powerOffOption: true };
  const tasks = [purifierTask(['purifier'], run)];
  const routine = createRoutine(createWakeupRoutine([], { tasks, dayOfWeek: [1] })); // on Mondays
  await home.untilAnswered();

  purifier.slots.handle({ action: 'start', id: '201' }); // now, instead of at 06:30
  editRoutine(routine, { dayOfWeek: [1, 2, 3, 4, 5] }); // from Monday to Friday
  await home.untilAnswered();
  const SLEEP_FOR_AN_HOUR = 'rm 6 60;p 3600000;'; // in minutes, and again in milliseconds
  expect(purifier.stored).toEqual({ 201: WEEKDAYS_AT_6_30 + SLEEP_FOR_AN_HOUR + SWITCH_PURIFIER_OFF });

  home.clock.advance(60 * 60_000);
  expect(purifier.executed).toEqual(['rm 6 60', 'rm 0 0']); // sleep mode for 60 minutes, and off
});

describe('a lamp that plays the scene of a routine', () => {
  const SCENE = '100';
  const routine = createWakeupRoutine(['lamp'], { id: 201, hour: 6 });
  beforeEach(() => {
    home.store.dispatch(routineActions.addRoutine(routine));
    const PAUSE_FOR_A_MINUTE = 'p 60000;'; // so the routine is still running during the tests
    const commands = wakeupRoutineCommands('06:30') + PAUSE_FOR_A_MINUTE;
    lamp.fillSlot(201, commands, SCENE);
    lamp.slots.handle({ action: 'start', id: '201' });
    const state = { active_scene: SCENE };
    useDeviceStateStore.getState().updateDeviceState({ localDeviceId: 'lamp', state });
  });

  it('keeps playing while it gets another phone’s version of the routine', async () => {
    home.store.dispatch(routineActions.updateRoutine({ ...routine, hour: 7 }));
    queueCheck('lamp', 201); // as the app does after a change by another phone
    await home.untilUpdated();

    expect(lamp.stored).toEqual({ 201: wakeupRoutineCommands('07:30') });
    expect(readQueue('lamp')).toEqual([]);
    expect(lamp.playingScene).toBe(SCENE);
  });

  it('stops playing if the scene was removed', async () => {
    home.store.dispatch(effectActions.deleteEffect(Number(SCENE)));
    editRoutine(routine, { hour: 7 });
    await home.untilAnswered();

    expect(lamp.playingScene).toBeNull();
  });

  it('gets a new version of the routine even if it has no room for both versions', async () => {
    // Some lamps refuse the new version until the old one has been deleted.
    lamp.overrideAnswer = ({ action }) =>
      action === 'put' && lamp.stored[201] ? { type: 'error', error: 'No routine slots left' } : undefined;

    editRoutine(routine, { hour: 7 });
    await home.untilAnswered();

    expect(lamp.stored).toEqual({ 201: wakeupRoutineCommands('07:30') });
    expect(readQueue('lamp')).toEqual([]);
  });
});
