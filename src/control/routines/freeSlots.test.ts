import { beforeEach, describe, expect, it } from 'vitest';
import type { TestDevice } from '../testing/openTestHome';
import { createTeaTimer, createWakeupRoutine, lampTask, teaTimerCommands } from '../testing/schedules';
import { updateDeviceSlot } from './freeSlots';
import { FIRST_GENERATION } from './testing/lampClocks';
import { openRoutineHome, type RoutineHome } from './testing/openRoutineHome';
import { createRoutine } from './testing/userRoutines';

// A lamp has a slot for each routine and timer that it can store. The app shows how many slots are free.

const tea = createTeaTimer(['lamp'], { savedDevices: ['lamp'] });

let home: RoutineHome;
beforeEach(() => {
  home = openRoutineHome();
});

const getFreeSlots = () => home.record('lamp').openSlotCount;

// Old lamps have 16 slots, but can't count them, so the app does.
describe('the number of free slots of an old lamp', () => {
  const oldLamp = { ...FIRST_GENERATION, firmwareVersion: 'V1.0.0.0' };

  it.each([
    ['falls by one when a timer starts', { before: 3, change: 'put', after: 2 }],
    ['rises by one when a timer ends', { before: 2, change: 'delete', after: 3 }],
    ['never falls below 0, even if the app has miscounted', { before: 0, change: 'put', after: 0 }],
    ['never rises above 16, even if the app has miscounted', { before: 16, change: 'delete', after: 16 }],
  ] as const)('%s', (_, { before, change, after }) => {
    home.addDevice('lamp', { ...oldLamp, openSlotCount: before });
    updateDeviceSlot(tea, change);
    expect(getFreeSlots()).toBe(after);
  });

  it('falls by two for a routine with two tasks for the lamp', async () => {
    const lamp = home.addDevice('lamp', { ...oldLamp, openSlotCount: 16 });

    const tasks = [lampTask(['lamp']), lampTask(['lamp', 'other lamp'])];
    createRoutine(createWakeupRoutine([], { tasks }));
    await home.untilUpdated();

    expect(getFreeSlots()).toBe(14);
    expect(lamp.takeCommands()).not.toContain('count'); // The lamp couldn't answer.
  });
});

// Newer lamps count their free slots themselves. The lamp in these tests has 6 slots.
describe('the app asks a newer lamp how many slots are free', () => {
  let lamp: TestDevice;
  beforeEach(() => {
    lamp = home.addDevice('lamp', { slotCount: 6, openSlotCount: 6 });
  });

  it.each([
    ['a routine', 'connected'],
    ['a routine that was queued while the lamp was out of reach', 'unreachable'],
  ] as const)('after the lamp has stored %s', async (_, status) => {
    home.setConnection('lamp', { status });
    createRoutine(createWakeupRoutine(['lamp']));

    home.setConnection('lamp');
    await home.untilUpdated();

    expect(getFreeSlots()).toBe(5);
  });

  it('once after the start of a timer, and once after its end', async () => {
    lamp.fillSlot(tea.id, teaTimerCommands());
    updateDeviceSlot(tea, 'put');
    await home.untilAnswered();
    expect(getFreeSlots()).toBe(5);

    lamp.clearSlot(tea.id);
    updateDeviceSlot(tea, 'delete');
    await home.untilAnswered();
    expect(getFreeSlots()).toBe(6);
    expect(lamp.takeCommands()).toEqual(['count', 'count']);
  });

  it('after the end of a timer, even if the user has just chosen another lamp for its next run', async () => {
    updateDeviceSlot({ ...tea, tasks: [lampTask(['other lamp'])] }, 'delete');
    expect(lamp.takeCommands()).toEqual(['count']);
  });
});
