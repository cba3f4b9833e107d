import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { cloudService } from '#/communication/cloud/api/cloudService';
import { deviceActions } from '#/devices/devicesSlice';
import { type Routine, routineActions } from '#/devices/schedules/routinesSlice';
import { openTestHome, type TestDevice, type TestHome } from '../testing/openTestHome';
import { createWakeupRoutine, lampTask, wakeupRoutineCommands } from '../testing/schedules';
import { routineCommands } from './routineCommands';
import { queueCheck, queueUserChange, readQueue } from './slotQueue';
import { changeWithoutSaving, createRoutine, editRoutine, removeRoutine } from './testing/userRoutines';

// Each change of a routine has to reach its lamps. If a lamp is out of reach, busy or full, the change is queued, and the
// worker sends it later. Lamps store the routine 201 in slot 201. `randomFailures.test.ts` also checks that nothing is left
// in the queues once the lamps are up to date.

const ONE_MINUTE = 60_000;
const AT_6_30 = { 201: wakeupRoutineCommands({ hour: 6, minute: 30 }) };
const AT_7_30 = { 201: wakeupRoutineCommands({ hour: 7, minute: 30 }) };

let home: TestHome;
let lamp: TestDevice;
beforeEach(() => {
  home = openTestHome();
  lamp = home.addDevice('lamp');
  home.startRoutineWorker();
});
afterEach(() => home.close());

/** Creates the routine 201 for 06:30, and waits until the lamp has stored it. */
async function storeRoutineOnLamp(): Promise<Routine> {
  const routine = createRoutine(createWakeupRoutine(['lamp'], { id: 201, hour: 6 }));
  await home.untilAnswered();
  expect(lamp.stored).toEqual(AT_6_30);
  return routine;
}

describe('a lamp that comes back', () => {
  let routine: Routine;
  beforeEach(async () => {
    routine = await storeRoutineOnLamp();
    home.setConnection('lamp', { status: 'unreachable' });
  });

  it('gets the new time of a routine within three seconds', async () => {
    editRoutine(routine, { hour: 7 });
    await home.pass(ONE_MINUTE);
    expect(lamp.stored).toEqual(AT_6_30);
    expect(readQueue('lamp')).toEqual([201]);
    lamp.takeCommands();

    home.setConnection('lamp');
    await home.pass(3000);

    expect(lamp.takeCommands()).toEqual(['list', 'delete 201', 'put 201']);
    expect(lamp.stored).toEqual(AT_7_30);
    expect(readQueue('lamp')).toEqual([]);
  });

  it('gets the new time of a routine even if the app has been restarted', async () => {
    editRoutine(routine, { hour: 7 });
    home.restartRoutineWorker();

    home.setConnection('lamp');
    await home.untilUpdated();

    expect(lamp.stored).toEqual(AT_7_30);
  });

  // After a restart, the app reads the cloud before it deletes a removed routine, because another phone may have added the
  // routine again. No other phone can have done so if the cloud never got the removal.
  it.each<[string, () => Promise<void> | void]>([
    [
      'while the cloud is down',
      async () => {
        home.breakCloud();
        removeRoutine(routine);
        await home.pass(ONE_MINUTE);
      },
    ],
    [
      'after a restart of the app',
      () => {
        removeRoutine(routine);
        home.restartRoutineWorker();
      },
    ],
    [
      'after a restart while the cloud is down, if the cloud never got the removal',
      () => {
        home.breakCloud();
        changeWithoutSaving(() => removeRoutine(routine));
        home.restartRoutineWorker();
      },
    ],
  ])('loses a removed routine within three seconds, even %s', async (_, remove) => {
    await remove();

    home.setConnection('lamp');
    await home.pass(3000);

    expect(lamp.stored).toEqual({});
  });

  it('keeps a removed routine after a restart of the app until the app can read the cloud', async () => {
    removeRoutine(routine);
    home.breakCloud();
    home.restartRoutineWorker();

    home.setConnection('lamp');
    await home.pass(ONE_MINUTE);
    expect(lamp.stored).toEqual(AT_6_30);

    home.replaceSettingsInCloud({ routines: [] }); // No phone has added it again.
    await home.pass(ONE_MINUTE);
    expect(lamp.stored).toEqual({});
  });

  it('loses a removed routine within three seconds, even if an earlier check of it still waits for the cloud', async () => {
    home.breakCloud();
    home.setConnection('lamp');
    queueCheck('lamp', 201);
    await home.pass(ONE_MINUTE);
    expect(lamp.stored).toEqual(AT_6_30);

    home.setConnection('lamp', { status: 'unreachable' });
    removeRoutine(routine);
    await home.pass(ONE_MINUTE);
    home.setConnection('lamp');
    await home.pass(3000);

    expect(lamp.stored).toEqual({});
    expect(readQueue('lamp')).toEqual([]);
  });
});

it('a removed routine leaves the queue even if the lamp no longer has it', async () => {
  const routine = await storeRoutineOnLamp();
  home.setConnection('lamp', { status: 'unreachable' });
  removeRoutine(routine);
  expect(readQueue('lamp')).toEqual([201]);

  lamp.clearSlot(201);
  home.setConnection('lamp');
  await home.untilUpdated();

  // The queue, and the time of its last change.
  expect(home.record('lamp')).toMatchObject({
    routinesRequireUpdate: [],
    routinesRequireUpdateSince: undefined,
  });
});

describe('a change that a lamp hasn’t carried out', () => {
  it.each([
    ['doesn’t answer the new version', () => lamp.ignore('put')],
    ['refuses the new version', () => lamp.refuse('Busy', 'put')],
    ['doesn’t answer the deletion of the old version', () => lamp.ignore('delete')],
  ])('is repeated if the lamp %s', async (_, failLamp) => {
    const routine = await storeRoutineOnLamp();

    failLamp();
    editRoutine(routine, { hour: 7 });
    await home.pass(ONE_MINUTE / 2); // In this time, the app tries more than once.
    expect(readQueue('lamp')).toEqual([201]);

    lamp.recover();
    await home.pass(ONE_MINUTE);
    expect(lamp.stored).toEqual(AT_7_30);
  });

  it('stays in the queue if the lamp disconnects after deleting the old version', async () => {
    const routine = await storeRoutineOnLamp();
    lamp.onNext('delete', () => home.setConnection('lamp', { status: 'offline' }));

    editRoutine(routine, { hour: 7 });
    await home.untilUpdated();

    expect(lamp.stored).toEqual({});
    expect(readQueue('lamp')).toEqual([201]);
  });
});

describe('a new routine that a busy lamp has refused for ten minutes', () => {
  let routine: Routine;
  beforeEach(async () => {
    lamp.refuse('Busy', 'put');
    routine = createRoutine(createWakeupRoutine(['lamp'], { id: 201, hour: 6 }));
    await home.pass(10 * ONE_MINUTE);
    // Wait for another attempt. After that, the next one is due later than the tests below end.
    lamp.takeCommands();
    for (let seconds = 0; !lamp.takeCommands().includes('put 201'); seconds++) {
      expect(seconds, 'seconds without another attempt').toBeLessThan(600);
      await home.pass(1000);
    }
  });

  it('was sent so rarely that the cloud was read less than 15 times', () => {
    const reads = vi.mocked(cloudService.syncDataFromCloud).mock.calls.length; // one before each attempt
    expect(reads).toBeGreaterThan(1);
    expect(reads).toBeLessThan(15);
  });

  it('is sent at once if the user changes it', async () => {
    lamp.recover();
    home.store.dispatch(routineActions.updateRoutine({ ...routine, hour: 7 }));
    await home.untilUpdated();

    expect(lamp.stored).toEqual(AT_7_30);
  });

  it('is sent at once if it is queued again', async () => {
    lamp.recover();
    queueUserChange('lamp', 201);
    await home.untilUpdated();

    expect(lamp.stored).toEqual(AT_6_30);
  });
});

describe('a lamp gets a routine that was created while it was out of reach,', () => {
  let routine: Routine;
  beforeEach(() => {
    home.setConnection('lamp', { status: 'unreachable' });
    routine = createRoutine(createWakeupRoutine(['lamp'], { id: 201, hour: 6 }));
  });

  it.each([
    ['it doesn’t answer', () => lamp.ignore('list')],
    ['it sends an invalid list', sendInvalidList],
  ])('even if %s at first when the app lists its slots', async (_, failLamp) => {
    failLamp();
    home.setConnection('lamp');
    await home.untilUpdated();

    lamp.recover();
    // The app gives up waiting for the list after 10 seconds, and requests it again 4 seconds later.
    await home.pass(15_000);

    expect(lamp.stored).toEqual(AT_6_30);
  });

  it('in its latest version, even if the user edits it while the lamp is storing it', async () => {
    lamp.onNext('put', () => editRoutine(routine, { hour: 7 }));

    home.setConnection('lamp');
    await home.untilUpdated();

    expect(lamp.stored).toEqual(AT_7_30);
  });

  function sendInvalidList(): void {
    const list = { type: 'routine_list', routines: [{ id: { toString: 1 } }, { id: 5 }] };
    lamp.overrideAnswer = ({ action }) => (action === 'list' ? list : undefined);
  }
});

describe('while the app deletes an old routine from a lamp, a new one', () => {
  beforeEach(async () => {
    const oldRoutine = await storeRoutineOnLamp();
    home.setConnection('lamp', { status: 'unreachable' });
    removeRoutine(oldRoutine);
    lamp.takeCommands();
  });

  it('with the same number is deleted as well if it was moved to another lamp and removed', async () => {
    lamp.onNext('delete', () => {
      const routine = createRoutine(createWakeupRoutine(['lamp'], { id: 201 }));
      const moved = editRoutine(routine, { tasks: [lampTask(['other'])] });
      removeRoutine(moved);
    });

    home.setConnection('lamp');
    await home.pass(ONE_MINUTE / 2);

    expect(lamp.stored).toEqual({});
  });

  it('with another number is deleted as well if it was moved to another lamp', async () => {
    lamp.onNext('list', () => {
      const routine = createRoutine(createWakeupRoutine(['lamp'], { id: 202 }));
      editRoutine(routine, { tasks: [lampTask(['other'])] });
    });

    home.setConnection('lamp');
    await home.untilUpdated();

    expect(lamp.takeCommands()).toContain('put 202');
    expect(lamp.stored).toEqual({});
  });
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
    expect(lamp.stored).toEqual(AT_6_30);
    expect(readQueue('lamp')).toEqual([202]);

    removeRoutine(first);
    await home.untilUpdated();

    expect(lamp.stored).toEqual({ 202: wakeupRoutineCommands({ hour: 9 }) });
    expect(readQueue('lamp')).toEqual([]);
  });

  it('isn’t sent a second routine again and again', async () => {
    createRoutine(first);
    await home.untilAnswered();
    home.setConnection('lamp', { status: 'unreachable' });
    createRoutine(second);

    home.setConnection('lamp');
    await home.pass(ONE_MINUTE);
    // With each change of a lamp, the app looks for routines that it still has to send.
    home.store.dispatch(deviceActions.updateDevice({ localDeviceId: 'lamp', name: 'Hall' }));
    await home.untilUpdated();

    expect(lamp.takeCommands().filter((command) => command === 'put 202')).toHaveLength(1);
  });

  // The app doesn't retry a routine that finds no room until it sees a change in the list of the lamp's slots. Here, the
  // list changes twice while the app pauses for a second between two attempts.
  it('gets its routine after another phone’s routine has filled it for a moment', async () => {
    home.setConnection('lamp', { status: 'unreachable' });
    createRoutine(first);
    // The other phone's routine arrives just before this one.
    lamp.onNext('put', () => lamp.fillSlot(202, wakeupRoutineCommands({ hour: 9 })));
    home.setConnection('lamp');
    await home.untilAnswered();
    void routineCommands.fetchRoutineInfoList('lamp'); // The app sees the other phone's routine,
    await home.untilAnswered();
    expect(lamp.stored).toEqual({ 202: wakeupRoutineCommands({ hour: 9 }) });

    lamp.clearSlot(202);
    void routineCommands.fetchRoutineInfoList('lamp'); // and then that it is gone.
    await home.untilAnswered();
    expect(lamp.stored).toEqual({}); // The pause isn't over yet.

    await home.untilUpdated();
    expect(lamp.stored).toEqual(AT_6_30);
  });
});
