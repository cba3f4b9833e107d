import { afterEach, beforeEach, describe, expect, it } from 'vitest';
import { useDeviceStateStore } from '#/communication/connections/deviceStateStore';
import { ProductIds } from '#/core/productIds';
import { effectActions } from '#/devices/effects/effectsSlice';
import { routineActions } from '#/devices/schedules/routinesSlice';
import { SWITCH_PURIFIER_OFF, WEEKDAYS_AT_6_30 } from '#/devices/testing/deviceCommands';
import { openTestHome, type TestDevice, type TestHome } from '../testing/openTestHome';
import { lampTask, purifierTask, wakeup, wakeupCommands } from '../testing/schedules';
import { RoutineQueueWorker } from './RoutineQueueWorker';
import { queueCheck, queueUserChange, readQueue } from './slotQueue';
import { createRoutine, editRoutine, removeRoutine, switchOffRoutine } from './testing/userRoutines';

// The routine `wakeup` has the number 201. Lamps store it in the slot with this number.

let home: TestHome;
let lamp: TestDevice;
let worker: RoutineQueueWorker;
beforeEach(() => {
  home = openTestHome();
  // In a single slot, a new version of a routine has to replace the old one.
  lamp = home.addDevice('lamp', { slotCount: 1 });
  worker = new RoutineQueueWorker();
});
afterEach(() => {
  worker.stop();
  home.close();
});

describe('a routine', () => {
  it('reaches its lamp at once', async () => {
    createRoutine(wakeup(['lamp']));
    await home.untilAnswered();

    expect(lamp.stored).toEqual({ 201: wakeupCommands() });
    expect(readQueue('lamp')).toEqual([]);
  });

  it('is deleted from its lamp at once when it is switched off', async () => {
    const routine = createRoutine(wakeup(['lamp']));
    await home.untilAnswered();

    switchOffRoutine(routine);
    await home.untilAnswered();

    expect(lamp.stored).toEqual({});
  });

  it('replaces its old version when it is edited, and is deleted from lamps that were removed from it', async () => {
    const removed = home.addDevice('removed');
    const kept = home.addDevice('kept');
    const added = home.addDevice('added');
    const routine = createRoutine(wakeup(['removed', 'kept']));
    await home.untilAnswered();
    kept.takeCommands();

    editRoutine(routine, { hour: 7, tasks: [lampTask(['kept', 'added'])] });
    await home.untilAnswered();

    expect(removed.stored).toEqual({});
    expect(kept.stored).toEqual({ 201: wakeupCommands({ hour: 7 }) });
    expect(added.stored).toEqual({ 201: wakeupCommands({ hour: 7 }) });
    expect(kept.takeCommands()).toEqual(['delete 201', 'put 201', 'list']);
  });

  it('is queued if its lamp takes longer than a second, because only the queue survives a restart', async () => {
    const old = createRoutine(wakeup(['lamp']));
    await home.untilAnswered();
    lamp.ignore();

    removeRoutine(old);
    // This routine gets the same number, so the lamp's list of slots doesn't show which of the two it has.
    createRoutine(wakeup(['lamp'], { hour: 9 }));
    await home.pass(1500);

    expect(readQueue('lamp')).toEqual([201]);
  });
});

describe('a room with a lamp and an air purifier', () => {
  let purifier: TestDevice;
  beforeEach(() => {
    purifier = home.addDevice('purifier', { productId: ProductIds.AIR_PUVRA });
  });

  it('sends a task for lamps only to the lamp', async () => {
    createRoutine(wakeup(['lamp', 'purifier']));
    queueUserChange('purifier', 201);
    await home.pass(5000);

    expect(lamp.stored).toEqual({ 201: wakeupCommands() });
    expect(purifier.stored).toEqual({});
    expect(readQueue('purifier')).toEqual([]);
  });

  it('sends the purifier its own task', async () => {
    const routine = createRoutine(wakeup(['lamp', 'purifier']));
    await home.untilAnswered();

    editRoutine(routine, { tasks: [...routine.tasks, purifierTask(['purifier'], { power: false })] });
    await home.pass(5000);

    expect(purifier.stored).toEqual({ 201: WEEKDAYS_AT_6_30 + SWITCH_PURIFIER_OFF });
  });
});

it('an air purifier still switches itself off after its run if the routine is edited during the run', async () => {
  const purifier = home.addDevice('purifier', { productId: ProductIds.AIR_PUVRA });
  const run = { runningModeActive: true, runningMode: 6, duration: 60, powerOffOption: true };
  const routine = createRoutine(wakeup([], { tasks: [purifierTask(['purifier'], run)] }));
  await home.untilAnswered();

  purifier.runSlot(201);
  editRoutine(routine, { dayOfWeek: [1] });
  await home.untilAnswered();
  expect(purifier.stored).toEqual({ 201: 'C 30 6 * * 0;rm 6 60;p 3600000;rm 0 0;' });

  home.clock.advance(60 * 60_000);
  expect(purifier.executed).toEqual(['rm 6 60', 'rm 0 0']);
});

describe('a lamp that plays the scene of an alarm', () => {
  const SCENE = 100;
  beforeEach(() => {
    lamp.fillSlot(201, `${wakeupCommands()}p 60000;`, String(SCENE));
    lamp.runSlot(201);
    useDeviceStateStore
      .getState()
      .updateDeviceState({ localDeviceId: 'lamp', state: { active_scene: String(SCENE) } });
  });

  it('keeps playing while it gets a new version of the alarm', async () => {
    home.store.dispatch(routineActions.updateRoutine(wakeup(['lamp'], { hour: 7 })));
    queueCheck('lamp', 201);
    await home.pass(5000);

    expect(lamp.stored).toEqual({ 201: wakeupCommands({ hour: 7 }) });
    expect(readQueue('lamp')).toEqual([]);
    expect(lamp.playingScene).toBe(String(SCENE));
  });

  it('stops playing if the scene was removed', async () => {
    home.store.dispatch(effectActions.deleteEffect(SCENE));
    editRoutine(wakeup(['lamp']), { hour: 7 });
    await home.untilAnswered();

    expect(lamp.playingScene).toBeNull();
  });

  it('gets a new version of the alarm even if it has no room for both versions', async () => {
    lamp.overrideAnswer = ({ action }) =>
      action === 'put' && lamp.stored[201] ? { type: 'error', error: 'No routine slots left' } : undefined;

    editRoutine(wakeup(['lamp']), { hour: 7 });
    await home.untilAnswered();

    expect(lamp.stored).toEqual({ 201: wakeupCommands({ hour: 7 }) });
    expect(readQueue('lamp')).toEqual([]);
  });
});
