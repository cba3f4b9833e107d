import { afterEach, beforeEach, describe, expect, it } from 'vitest';
import { deviceActions } from '#/devices/devicesSlice';
import { type Routine, routineActions } from '#/devices/schedules/routinesSlice';
import { openTestHome, type TestDevice, type TestHome } from '../testing/openTestHome';
import { createWakeupRoutine, lampTask, wakeupRoutineCommands } from '../testing/schedules';
import { routineCommands } from './routineCommands';
import { queueUserChange, readQueue } from './slotQueue';
import { createRoutine, editRoutine, removeRoutine } from './testing/userRoutines';

// This file is about lamps in reach that are busy or full, or don't answer. Lamps that come back are in
// `routinesOfAbsentLamps`, and disagreements between phones are in `conflictingRoutines`.
//
// Lamps run routines themselves, so each change has to reach them. What a lamp hasn't got yet is in its queue, and the
// worker goes through the queues. The wakeup routine has the number 201, and lamps store it in slot 201.

let home: TestHome;
let lamp: TestDevice;
beforeEach(() => {
  home = openTestHome();
  lamp = home.addDevice('lamp');
  home.startRoutineWorker();
});
afterEach(() => home.close());

const ONE_MINUTE = 60_000;

/** Stores a routine that the lamp hasn't got yet, and queues it for the lamp. */
function queueRoutine(routine: Routine): void {
  home.store.dispatch(routineActions.updateRoutine(routine));
  queueUserChange('lamp', routine.id);
}

describe('a change that a lamp hasn’t carried out', () => {
  it.each([
    ['doesn’t answer the new version', () => lamp.ignore('put')],
    ['refuses the new version', () => lamp.refuse('Busy', 'put')],
    ['doesn’t answer the deletion of the old version', () => lamp.ignore('delete')],
  ])('is repeated if the lamp %s', async (_, failLamp) => {
    const routine = createRoutine(createWakeupRoutine(['lamp'], { hour: 6 }));
    await home.untilAnswered();

    failLamp();
    editRoutine(routine, { hour: 7 });
    await home.pass(ONE_MINUTE / 2);
    expect(readQueue('lamp')).toEqual([201]);

    lamp.recover();
    await home.pass(ONE_MINUTE);
    expect(lamp.stored).toEqual({ 201: wakeupRoutineCommands({ hour: 7 }) });
    expect(readQueue('lamp')).toEqual([]);
  });

  it('stays in the queue if the lamp disconnects after deleting the old version', async () => {
    const routine = createRoutine(createWakeupRoutine(['lamp'], { hour: 6 }));
    await home.untilAnswered();
    lamp.onNext('delete', () => home.connect(lamp, { status: 'offline' }));

    editRoutine(routine, { hour: 7 });
    await home.pass(3000);

    expect(lamp.stored).toEqual({});
    expect(readQueue('lamp')).toEqual([201]);
  });

  describe('because the lamp is busy', () => {
    beforeEach(async () => {
      lamp.refuse('Busy', 'put');
      queueRoutine(createWakeupRoutine(['lamp']));
      await home.pass(10 * ONE_MINUTE);
    });

    it('is retried less than 15 times in ten minutes', () => {
      // The cloud is read before each attempt.
      const attempts = home.syncDataFromCloud.mock.calls.length;
      expect(attempts).toBeGreaterThan(1);
      expect(attempts).toBeLessThan(15);
    });

    it('is retried at once after the next change', async () => {
      lamp.recover();
      queueUserChange('lamp', 201);
      await home.pass(1500);
      expect(lamp.stored).toEqual({ 201: wakeupRoutineCommands() });
      expect(readQueue('lamp')).toEqual([]);
    });
  });
});

describe('a lamp whose slots can’t be listed still gets its routines', () => {
  it.each([
    ['it doesn’t answer', () => lamp.ignore('list')],
    ['it sends an invalid list', sendInvalidList],
  ])('if %s at first', async (_, failLamp) => {
    failLamp();
    queueRoutine(createWakeupRoutine(['lamp']));
    await home.pass(5000);

    lamp.recover();
    await home.pass(15_000);

    expect(lamp.stored).toEqual({ 201: wakeupRoutineCommands() });
    expect(readQueue('lamp')).toEqual([]);
  });
});

describe('a routine that changes while its lamp is busy', () => {
  it('reaches the lamp in its latest version', async () => {
    const routine = createWakeupRoutine(['lamp'], { hour: 6 });
    lamp.onNext('put', () => editRoutine(routine, { hour: 7 }));

    queueRoutine(routine);
    await home.pass(5000);

    expect(lamp.stored).toEqual({ 201: wakeupRoutineCommands({ hour: 7 }) });
    expect(readQueue('lamp')).toEqual([]);
  });

  it('is deleted from the lamp if it was created, moved to another lamp and removed', async () => {
    // The lamp is still deleting an earlier routine with the same number.
    lamp.onNext('delete', () => {
      const routine = createRoutine(createWakeupRoutine(['lamp']));
      const moved = editRoutine(routine, { tasks: [lampTask(['other'])] });
      removeRoutine(moved);
    });

    queueUserChange('lamp', 201);
    await home.pass(ONE_MINUTE / 2);

    expect(lamp.stored).toEqual({});
    expect(readQueue('lamp')).toEqual([]);
  });

  it('is deleted from the lamp if it was created and moved to another lamp', async () => {
    lamp.onNext('list', () => {
      const routine = createRoutine(createWakeupRoutine(['lamp']));
      editRoutine(routine, { tasks: [lampTask(['other'])] });
    });

    queueUserChange('lamp', 202); // makes the app list the lamp's slots
    await home.pass(5000);

    expect(lamp.takeCommands()).toContain('put 201');
    expect(lamp.stored).toEqual({});
    expect(readQueue('lamp')).toEqual([]);
  });
});

it('a removed routine leaves the queue even if the lamp no longer has it', async () => {
  queueUserChange('lamp', 201);
  await home.pass(5000);

  expect(readQueue('lamp')).toEqual([]);
});

describe('a lamp with a single slot', () => {
  const first = createWakeupRoutine(['lamp'], { id: 201, hour: 6 });
  const second = createWakeupRoutine(['lamp'], { id: 202, hour: 9 });
  beforeEach(() => {
    lamp = home.addDevice('lamp', { slotCount: 1 });
  });

  it('gets a second routine when the first one is removed', async () => {
    createRoutine(first);
    createRoutine(second);
    await home.pass(ONE_MINUTE);
    expect(lamp.stored).toEqual({ 201: wakeupRoutineCommands({ hour: 6 }) });
    expect(readQueue('lamp')).toEqual([202]);

    removeRoutine(first);
    await home.pass(5000);

    expect(lamp.stored).toEqual({ 202: wakeupRoutineCommands({ hour: 9 }) });
    expect(readQueue('lamp')).toEqual([]);
  });

  it('isn’t sent a second routine again and again', async () => {
    createRoutine(first);
    await home.untilAnswered();
    home.connect(lamp, { status: 'unreachable' });
    createRoutine(second);

    home.connect(lamp);
    await home.pass(ONE_MINUTE);
    // With each change of a lamp, the app looks for routines that it still has to send.
    home.store.dispatch(deviceActions.updateDevice({ localDeviceId: 'lamp', name: 'Hall' }));
    await home.pass(5000);

    expect(lamp.takeCommands().filter((command) => command === 'put 202')).toHaveLength(1);
  });

  it('gets its routine after another phone’s routine has filled it for a moment', async () => {
    home.connect(lamp, { status: 'unreachable' });
    createRoutine(first);
    lamp.onNext('put', () => lamp.fillSlot(202, wakeupRoutineCommands({ hour: 9 }))); // by the other phone
    home.connect(lamp);
    await home.untilAnswered();
    void routineCommands.fetchRoutineInfoList('lamp'); // shows the app what the lamp has stored
    await home.untilAnswered();
    expect(lamp.stored).toEqual({ 202: wakeupRoutineCommands({ hour: 9 }) });

    lamp.clearSlot(202);
    void routineCommands.fetchRoutineInfoList('lamp'); // shows the app that there is room again
    await home.untilAnswered();
    expect(lamp.stored).toEqual({}); // The app pauses for a second between two changes.
    await home.pass(5000);

    expect(lamp.stored).toEqual({ 201: wakeupRoutineCommands({ hour: 6 }) });
  });
});

function sendInvalidList(): void {
  const list = { type: 'routine_list', routines: [{ id: { toString: 1 } }, { id: 5 }] };
  lamp.overrideAnswer = ({ action }) => (action === 'list' ? list : undefined);
}
