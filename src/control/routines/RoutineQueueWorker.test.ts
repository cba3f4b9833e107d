import { beforeEach, describe, expect, it, vi } from 'vitest';
import { cloudService } from '#/communication/cloud/api/cloudService';
import { applyReceivedSettings } from '#/communication/cloud/sync/applySettings';
import type { Routine } from '#/devices/schedules/routinesSlice';
import type { TestDevice } from '../testing/openTestHome';
import { createWakeupRoutine, lampTask, wakeupRoutineCommands } from '../testing/schedules';
import { queueUserChange, readQueue } from './slotQueue';
import { openRoutineHome, type RoutineHome } from './testing/openRoutineHome';
import { createRoutine, editRoutine } from './testing/userRoutines';

// If a lamp is out of reach or busy when the user changes a routine, the change is queued, and the worker sends it later.
// Lamps store the routine 201 in slot 201. `removedRoutines.test.ts` is about removed routines, and `fullLamp.test.ts`
// about lamps without a free slot.

const ONE_MINUTE = 60_000;
const AT_6_30 = wakeupRoutineCommands('06:30');
const AT_7_30 = wakeupRoutineCommands('07:30');

let home: RoutineHome;
let lamp: TestDevice;
beforeEach(() => {
  home = openRoutineHome();
  lamp = home.addDevice('lamp');
});

describe('a lamp gets a routine that was created while it was out of reach,', () => {
  let routine: Routine;
  beforeEach(() => {
    home.setConnection('lamp', { status: 'unreachable' });
    routine = createRoutine(createWakeupRoutine(['lamp'], { id: 201, hour: 6 }));
  });

  it('in its latest version, even if the user edits it while the lamp is storing it', async () => {
    lamp.onNext('put', () => editRoutine(routine, { hour: 7 }));

    home.setConnection('lamp');
    await home.untilUpdated();

    expect(lamp.stored).toEqual({ 201: AT_7_30 });
  });

  const invalidList = { type: 'routine_list', routines: [{ id: { toString: 1 } }, { id: 5 }] };

  it.each([
    ['doesn’t answer', { answer: null }],
    ['sends an invalid list', { answer: invalidList }],
  ])('even if it %s at first when the app lists its slots', async (_, { answer }) => {
    lamp.overrideAnswer = ({ action }) => (action === 'list' ? answer : undefined);
    home.setConnection('lamp');
    await home.untilUpdated();

    lamp.recover();
    await home.pass(15_000);

    expect(lamp.stored).toEqual({ 201: AT_6_30 });
  });
});

it('a lamp loses a new routine that the user moves to another lamp while the app lists the slots', async () => {
  home.setConnection('lamp', { status: 'unreachable' });
  createRoutine(createWakeupRoutine(['lamp'], { id: 201 }));
  lamp.onNext('list', () => {
    const newRoutine = createRoutine(createWakeupRoutine(['lamp'], { id: 202 }));
    editRoutine(newRoutine, { tasks: [lampTask(['other'])] });
  });

  home.setConnection('lamp');
  await home.untilUpdated();

  expect(lamp.takeCommands()).toContain('put 202');
  expect(lamp.stored).toEqual({ 201: AT_6_30 });
});

describe('the new time of a routine', () => {
  let routine: Routine;
  beforeEach(async () => {
    routine = createRoutine(createWakeupRoutine(['lamp'], { id: 201, hour: 6 }));
    await home.untilAnswered();
    expect(lamp.stored).toEqual({ 201: AT_6_30 });
    lamp.takeCommands();
  });

  it.each(['offline', 'unreachable'] as const)(
    'reaches a lamp within three seconds after the lamp was %s',
    async (status) => {
      home.setConnection('lamp', { status });
      editRoutine(routine, { hour: 7 });
      await home.pass(ONE_MINUTE);
      expect(readQueue('lamp')).toEqual([201]);

      home.setConnection('lamp');
      await home.pass(3000);

      expect(lamp.takeCommands()).toEqual(['list', 'delete 201', 'put 201']);
      expect(lamp.stored).toEqual({ 201: AT_7_30 });
      expect(readQueue('lamp')).toEqual([]);
    },
  );

  it('reaches a lamp that has come back even if the app has been restarted', async () => {
    home.setConnection('lamp', { status: 'unreachable' });
    editRoutine(routine, { hour: 7 });
    home.restartRoutineWorker();

    home.setConnection('lamp');
    await home.untilUpdated();

    expect(lamp.stored).toEqual({ 201: AT_7_30 });
  });

  it.each([
    ['doesn’t answer the new version', () => lamp.ignore('put')],
    ['refuses the new version', () => lamp.refuse('Busy', 'put')],
    ['doesn’t answer the deletion of the old version', () => lamp.ignore('delete')],
  ])('is sent again if the lamp %s', async (_, failLamp) => {
    failLamp();
    editRoutine(routine, { hour: 7 });
    await home.pass(ONE_MINUTE);
    expect(readQueue('lamp')).toEqual([201]);

    lamp.recover();
    await home.pass(ONE_MINUTE);

    expect(lamp.stored).toEqual({ 201: AT_7_30 });
  });

  it('causes only a few messages while the lamp doesn’t answer', async () => {
    lamp.ignore('put');

    editRoutine(routine, { hour: 7 });
    await home.pass(15_000); // The first attempt times out after 10 seconds, and the next one follows soon.

    expect(lamp.takeCommands().length).toBeLessThan(8);
  });

  it('stays in the queue if the lamp disconnects after deleting the old version', async () => {
    lamp.onNext('delete', () => home.setConnection('lamp', { status: 'unreachable' }));

    editRoutine(routine, { hour: 7 });
    await home.untilUpdated();

    expect(lamp.stored).toEqual({});
    expect(readQueue('lamp')).toEqual([201]);
  });
});

describe('a new routine that a busy lamp has refused for more than ten minutes', () => {
  let routine: Routine;
  beforeEach(async () => {
    lamp.refuse('Busy', 'put');
    routine = createRoutine(createWakeupRoutine(['lamp'], { id: 201, hour: 6 }));
    await home.pass(10.5 * ONE_MINUTE); // By now, the app tries once a minute. The next attempt is 30 seconds away.
  });

  it('was sent so rarely that the cloud was read less than 15 times', () => {
    const reads = vi.mocked(cloudService.syncDataFromCloud).mock.calls.length; // one before each attempt
    expect(reads).toBeGreaterThan(1);
    expect(reads).toBeLessThan(15);
  });

  it('is sent at once if another phone changes it', async () => {
    lamp.recover();
    applyReceivedSettings({ routines: [{ ...routine, hour: 7 }] });
    await home.untilUpdated();

    expect(lamp.stored).toEqual({ 201: AT_7_30 });
  });

  it('is sent at once if it is queued again, for example because its scene has changed', async () => {
    lamp.recover();
    queueUserChange('lamp', 201);
    await home.untilUpdated();

    expect(lamp.stored).toEqual({ 201: AT_6_30 });
  });
});
