import { afterEach, beforeEach, describe, expect, it } from 'vitest';
import { type Routine, routineActions } from '#/devices/schedules/routinesSlice';
import { openTestHome, type TestDevice, type TestHome } from '../testing/openTestHome';
import { createTeaTimer, createWakeupRoutine, lampTask } from '../testing/schedules';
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

// Old lamps have 16 slots, but can't count them, so the app does.
describe('the number of free slots of an old lamp', () => {
  const addLamp = (freeSlots: number) =>
    home.addDevice('lamp', {
      hardwareRevision: '1',
      firmwareVersion: 'V1.0.0.0',
      openSlotCount: freeSlots,
    });

  // The field `savedDevices` lists the lamps that have stored the timer.
  const timerOnLamp = createTeaTimer(['lamp'], { savedDevices: ['lamp'] });
  const countStoredTimer = () => updateDeviceSlot(timerOnLamp, 'put');
  const countDeletedTimer = () => updateDeviceSlot(timerOnLamp, 'delete');

  it.each([
    ['falls by one for a new timer', { before: 3, update: countStoredTimer, after: 2 }],
    ['never falls below 0', { before: 0, update: countStoredTimer, after: 0 }],
    ['rises by one for a deleted timer', { before: 3, update: countDeletedTimer, after: 4 }],
    ['never rises above 16', { before: 16, update: countDeletedTimer, after: 16 }],
  ])('%s', (_, { before, update, after }) => {
    addLamp(before);
    update();
    expect(getFreeSlots()).toBe(after);
  });

  it('falls by one for each task of a routine that is for this lamp', async () => {
    const lamp = addLamp(16);
    const routine = createWakeupRoutine(['lamp']);
    routine.tasks.push(lampTask(['lamp', 'other']));
    await storeRoutine(routine);

    expect(getFreeSlots()).toBe(16 - 2);
    expect(lamp.takeCommands()).not.toContain('count'); // the lamp couldn't answer
  });
});

describe('the app asks a newer lamp how many slots are free', () => {
  /** The number of slots that routines and timers can use on newer lamps. */
  const USABLE_SLOTS = 6;
  let lamp: TestDevice;
  beforeEach(() => {
    const OUTDATED_COUNT = 0; // stays in the app until it asks the lamp
    lamp = home.addDevice('lamp', { openSlotCount: OUTDATED_COUNT });
  });

  it('after the lamp has stored a routine', async () => {
    await storeRoutine(createWakeupRoutine(['lamp']));
    expect(getFreeSlots()).toBe(USABLE_SLOTS - 1);
  });

  it('after the lamp has deleted a timer, even if the user had removed the lamp from the timer', async () => {
    const timerWithoutLamps = createTeaTimer([], { savedDevices: ['lamp'] });
    updateDeviceSlot(timerWithoutLamps, 'delete');
    await home.untilAnswered();
    expect(lamp.takeCommands()).toEqual(['count']);
    expect(getFreeSlots()).toBe(USABLE_SLOTS);
  });
});

/** Adds a routine to the app, sends it to the lamp, and waits until the lamp has stored it. */
async function storeRoutine(routine: Routine): Promise<void> {
  home.store.dispatch(routineActions.addRoutine(routine));
  queueUserChange('lamp', routine.id); // The worker sends it.
  await home.pass(5000); // more than enough for the worker and the lamp
}
