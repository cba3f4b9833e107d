import { afterEach, beforeEach, describe, expect, it } from 'vitest';
import { routineActions } from '#/devices/schedules/routinesSlice';
import type { ScheduleTask } from '#/devices/schedules/scheduleTask';
import { openTestHome, type TestHome } from '../testing/openTestHome';
import { createTeaTimer, createWakeupRoutine, lampTask } from '../testing/schedules';
import { updateDeviceSlot } from './freeSlots';
import { RoutineQueueWorker } from './RoutineQueueWorker';
import { queueUserChange } from './slotQueue';

// Lamps store routines and timers in slots. The app shows how many slots are free.

let home: TestHome;
let worker: RoutineQueueWorker;
beforeEach(() => {
  home = openTestHome();
  worker = new RoutineQueueWorker(); // sends routines to their lamps
});
afterEach(() => {
  worker.stop();
  home.close();
});

const getFreeSlots = () => home.record('lamp').openSlotCount;
/** A timer that the lamp has stored. */
const timer = createTeaTimer(['lamp'], { savedDevices: ['lamp'] });

// Old lamps have 16 slots, but can't count them, so the app does.
describe('the number of free slots of an old lamp', () => {
  const addOldLamp = ({ freeSlots }: { freeSlots: number }) =>
    home.addDevice('lamp', {
      hardwareRevision: '1',
      firmwareVersion: 'V1.0.0.0',
      openSlotCount: freeSlots,
    });

  it.each([
    ['falls by one for a new timer', { before: 3, action: 'put', after: 2 }],
    ['never falls below 0', { before: 0, action: 'put', after: 0 }],
    ['rises by one for a deleted timer', { before: 3, action: 'delete', after: 4 }],
    ['never rises above 16', { before: 16, action: 'delete', after: 16 }],
  ] as const)('%s', (_, { before, action, after }) => {
    addOldLamp({ freeSlots: before });
    updateDeviceSlot(timer, action);
    expect(getFreeSlots()).toBe(after);
  });

  it('falls by two for a routine with two tasks for this lamp', async () => {
    const lamp = addOldLamp({ freeSlots: 16 });

    await storeRoutineOnLamp([lampTask(['lamp']), lampTask(['lamp', 'other'])]);

    expect(getFreeSlots()).toBe(14);
    expect(lamp.takeCommands()).not.toContain('count'); // the lamp couldn't answer
  });
});

// Newer lamps have 6 slots, and count them.
describe('the app asks a newer lamp how many slots are free', () => {
  const OUTDATED_COUNT = 0;
  const addNewerLamp = () => home.addDevice('lamp', { hardwareRevision: '3', openSlotCount: OUTDATED_COUNT });

  it('after the lamp has stored a routine', async () => {
    addNewerLamp();
    await storeRoutineOnLamp([lampTask(['lamp'])]);
    expect(getFreeSlots()).toBe(5);
  });

  it('after the lamp has deleted a timer', async () => {
    const lamp = addNewerLamp();
    updateDeviceSlot(timer, 'delete');
    await home.untilAnswered();

    expect(lamp.takeCommands()).toEqual(['count']);
    expect(getFreeSlots()).toBe(6);
  });

  it('after the lamp has deleted a timer that the user has changed to another lamp', async () => {
    addNewerLamp();
    const timerForOtherLamp = createTeaTimer(['other'], { savedDevices: ['lamp'] });
    updateDeviceSlot(timerForOtherLamp, 'delete');
    await home.untilAnswered();

    expect(getFreeSlots()).toBe(6);
  });
});

async function storeRoutineOnLamp(tasks: ScheduleTask[]): Promise<void> {
  const routine = createWakeupRoutine([], { tasks });
  home.store.dispatch(routineActions.addRoutine(routine));
  queueUserChange('lamp', routine.id);
  await home.pass(5000);
}
