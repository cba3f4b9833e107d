import { afterEach, beforeEach, describe, expect, it } from 'vitest';
import { routineActions } from '#/devices/schedules/routinesSlice';
import { openTestHome, type TestDevice, type TestHome } from '../testing/openTestHome';
import { lampTask, tea, wakeup } from '../testing/schedules';
import { updateDeviceSlot } from './freeSlots';
import { RoutineQueueWorker } from './RoutineQueueWorker';
import { queueUserChange } from './slotQueue';

let home: TestHome;
let worker: RoutineQueueWorker;
beforeEach(() => {
  home = openTestHome();
  worker = new RoutineQueueWorker();
});
afterEach(() => {
  worker.stop();
  home.close();
});

describe('a lamp that can’t count its free slots', () => {
  const addLamp = (openSlotCount: number) =>
    home.addDevice('lamp', { hardwareRevision: '1', firmwareVersion: 'V1.0.0.0', openSlotCount });

  it.each([
    { before: 3, action: 'put', after: 2 },
    { before: 0, action: 'put', after: 0 },
    { before: 3, action: 'delete', after: 4 },
    { before: 16, action: 'delete', after: 16 },
  ] as const)(
    'has $after free slots if it had $before before the "$action" of a timer',
    ({ before, action, after }) => {
      addLamp(before);
      updateDeviceSlot(tea(['lamp'], { savedDevices: ['lamp'] }), action);
      expect(home.record('lamp').openSlotCount).toBe(after);
    },
  );

  it('has a slot less for each task of a routine', async () => {
    const lamp = addLamp(16);
    const tasks = [lampTask(['lamp']), lampTask(['other', 'lamp'])];
    home.store.dispatch(routineActions.addRoutine(wakeup([], { tasks })));
    queueUserChange('lamp', 201);
    await home.pass(5000);

    expect(home.record('lamp').openSlotCount).toBe(14);
    expect(lamp.takeCommands()).not.toContain('count');
  });
});

describe('a lamp that can count its slots, of which it has six,', () => {
  let lamp: TestDevice;
  beforeEach(() => {
    lamp = home.addDevice('lamp', { openSlotCount: 0 });
  });

  it('reports the number of free slots after it has received a routine', async () => {
    home.store.dispatch(routineActions.addRoutine(wakeup(['lamp'])));
    queueUserChange('lamp', 201);
    await home.pass(5000);
    expect(home.record('lamp').openSlotCount).toBe(5);
  });

  it('reports it after a timer was deleted, even if the lamp was removed from the timer before', async () => {
    updateDeviceSlot(tea([], { savedDevices: ['lamp'] }), 'delete');
    await home.untilAnswered();
    expect(lamp.takeCommands()).toEqual(['count']);
    expect(home.record('lamp').openSlotCount).toBe(6);
  });
});
