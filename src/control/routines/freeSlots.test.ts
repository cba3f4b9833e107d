import { afterEach, beforeEach, describe, expect, it } from 'vitest';
import { type Routine, routineActions } from '#/devices/schedules/routinesSlice';
import { openTestHome, type TestDevice, type TestHome } from '../testing/openTestHome';
import { lampTask, tea, wakeup } from '../testing/schedules';
import { updateDeviceSlot } from './freeSlots';
import { RoutineQueueWorker } from './RoutineQueueWorker';
import { queueUserChange } from './slotQueue';

// Lamps store routines and timers in slots. The app shows how many slots are free.

let home: TestHome;
/** Sends queued routines to their lamps. */
let worker: RoutineQueueWorker;
beforeEach(() => {
  home = openTestHome();
  worker = new RoutineQueueWorker();
});
afterEach(() => {
  worker.stop();
  home.close();
});

const getFreeSlots = () => home.record('lamp').openSlotCount;

describe('for an old lamp, which has 16 slots but can’t count them, the app', () => {
  const addLamp = (freeSlots: number) =>
    home.addDevice('lamp', {
      hardwareRevision: '1',
      firmwareVersion: 'V1.0.0.0',
      openSlotCount: freeSlots,
    });

  const timer = tea(['lamp'], { savedDevices: ['lamp'] });
  const afterTimerWasStored = () => updateDeviceSlot(timer, 'put');
  const afterTimerWasDeleted = () => updateDeviceSlot(timer, 'delete');

  it.each([
    ['subtracts a slot for a new timer', { before: 3, update: afterTimerWasStored, after: 2 }],
    ['never shows less than 0', { before: 0, update: afterTimerWasStored, after: 0 }],
    ['adds a slot for a deleted timer', { before: 3, update: afterTimerWasDeleted, after: 4 }],
    ['never shows more than 16', { before: 16, update: afterTimerWasDeleted, after: 16 }],
  ])('%s', (_, { before, update, after }) => {
    addLamp(before);
    update();
    expect(getFreeSlots()).toBe(after);
  });

  it('subtracts a slot for each task of a routine', async () => {
    const lamp = addLamp(16);
    const twoTasks = [lampTask(['lamp']), lampTask(['other', 'lamp'])];
    await storeRoutine(wakeup([], { tasks: twoTasks }));

    expect(getFreeSlots()).toBe(16 - 2);
    expect(lamp.takeCommands()).not.toContain('count'); // the lamp couldn't answer
  });
});

describe('a newer lamp reports how many slots are free', () => {
  const USABLE_SLOTS = 6; // The app uses no more on newer lamps, although this one reports 12.
  let lamp: TestDevice;
  beforeEach(() => {
    const outdated = 0;
    lamp = home.addDevice('lamp', { openSlotCount: outdated });
  });

  it('after it has received a routine', async () => {
    await storeRoutine(wakeup(['lamp']));
    expect(getFreeSlots()).toBe(USABLE_SLOTS - 1);
  });

  it('after a timer was deleted from it, even if the timer’s tasks don’t contain the lamp any more', async () => {
    const timer = tea([], { savedDevices: ['lamp'] }); // no lamp in its tasks, but still stored on this one
    updateDeviceSlot(timer, 'delete');
    await home.untilAnswered();
    expect(lamp.takeCommands()).toEqual(['count']);
    expect(getFreeSlots()).toBe(USABLE_SLOTS);
  });
});

/** Creates a routine, and waits until the lamp has stored it. */
async function storeRoutine(routine: Routine): Promise<void> {
  home.store.dispatch(routineActions.addRoutine(routine));
  queueUserChange('lamp', routine.id);
  await home.pass(5000);
}
