import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { cloudService } from '#/communication/cloud/api/cloudService';
import { homeSync } from '#/communication/cloud/sync/sharedLists';
import { deviceActions } from '#/devices/devicesSlice';
import { type Routine, routineActions } from '#/devices/schedules/routinesSlice';
import { openTestHome, type TestDevice, type TestHome } from '../testing/openTestHome';
import { createWakeupRoutine, lampTask, wakeupRoutineCommands } from '../testing/schedules';
import { RoutineQueueWorker } from './RoutineQueueWorker';
import { routineCommands } from './routineCommands';
import { queueCheck, queueUserChange, readQueue } from './slotQueue';
import { noteUnsavedChange } from './testing/noteUnsavedChange';
import { createRoutine, editRoutine, removeRoutine } from './testing/userRoutines';

// Lamps run routines themselves, so each change has to reach them. What a lamp hasn't got yet is in its queue, and the
// worker goes through the queues. The wakeup routine has the number 201, and lamps store it in the slot 201.

let home: TestHome;
let lamp: TestDevice;
let worker: RoutineQueueWorker;
beforeEach(() => {
  home = openTestHome();
  lamp = home.addDevice('lamp');
  worker = new RoutineQueueWorker();
});
afterEach(() => {
  worker.stop();
  home.close();
});

const ONE_MINUTE = 60_000;
const storeInApp = (routine: Routine) => home.store.dispatch(routineActions.updateRoutine(routine));

/** Stores a routine that the lamp hasn't got yet, and queues it for the lamp. */
function queueRoutine(routine: Routine): void {
  storeInApp(routine);
  queueUserChange('lamp', routine.id);
}

it('a lamp gets a changed routine within three seconds of its return', async () => {
  const routine = createRoutine(createWakeupRoutine(['lamp'], { hour: 6 }));
  await home.untilAnswered();
  home.connect(lamp, { status: 'unreachable' });
  editRoutine(routine, { hour: 7 });
  await home.pass(ONE_MINUTE);
  expect(lamp.stored).toEqual({ 201: wakeupRoutineCommands({ hour: 6 }) });
  expect(readQueue('lamp')).toEqual([201]);
  lamp.takeCommands();

  home.connect(lamp);
  await home.pass(3000);

  expect(lamp.takeCommands()).toEqual(['list', 'delete 201', 'put 201']);
  expect(lamp.stored).toEqual({ 201: wakeupRoutineCommands({ hour: 7 }) });
  expect(readQueue('lamp')).toEqual([]);
});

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
      const attempts = vi.mocked(cloudService.syncDataFromCloud).mock.calls.length;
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

describe('a lamp with room for a single routine', () => {
  beforeEach(() => {
    lamp = home.addDevice('lamp', { slotCount: 1 });
  });

  it('gets a second routine only after the first one has been removed', async () => {
    const first = createRoutine(createWakeupRoutine(['lamp'], { id: 201 }));
    await home.untilAnswered();
    queueRoutine(createWakeupRoutine(['lamp'], { id: 202 }));
    await home.pass(ONE_MINUTE);
    changeNameOfLamp(); // the app checks its queues after each change of a device
    await home.pass(5000);
    expect(lamp.takeCommands().filter((command) => command === 'put 202')).toHaveLength(1);
    expect(readQueue('lamp')).toEqual([202]);

    removeRoutine(first);
    await home.pass(5000);
    expect(lamp.stored).toEqual({ 202: wakeupRoutineCommands() });
    expect(readQueue('lamp')).toEqual([]);
  });

  it('gets its routine after another phone has used the room for a moment', async () => {
    const THEIR_ROUTINE = 203;
    const listSlots = async () => {
      void routineCommands.fetchRoutineInfoList('lamp');
      await home.pass(20);
    };
    // The other phone is faster, so the lamp refuses this phone's routine.
    lamp.onNext('put', () => lamp.fillSlot(THEIR_ROUTINE, wakeupRoutineCommands()));
    queueRoutine(createWakeupRoutine(['lamp'], { id: 202 }));
    await home.pass(20);

    // This phone lists the lamp's slots with the other routine, and again after its removal.
    await listSlots();
    lamp.clearSlot(THEIR_ROUTINE);
    await listSlots();
    expect(lamp.stored).toEqual({});

    await home.pass(5000);
    expect(lamp.stored).toEqual({ 202: wakeupRoutineCommands() });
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

describe('a routine that doesn’t belong on the lamp', () => {
  it.each([
    ['was removed', () => {}],
    ['was switched off', () => storeInApp(createWakeupRoutine(['lamp'], { isEnabled: false }))],
    ['is for another lamp', () => storeInApp(createWakeupRoutine(['other']))],
  ])('is deleted if it %s', async (_, changeInApp) => {
    lamp.fillSlot(201, wakeupRoutineCommands());
    changeInApp();
    queueUserChange('lamp', 201);
    await home.pass(5000);

    expect(lamp.stored).toEqual({});
    expect(lamp.takeCommands()).not.toContain('put 201');
    expect(home.record('lamp')).toMatchObject({
      routinesRequireUpdate: [],
      routinesRequireUpdateSince: undefined,
    });
  });

  it('leaves the queue even if the lamp no longer has it', async () => {
    queueUserChange('lamp', 201);
    await home.pass(5000);
    expect(readQueue('lamp')).toEqual([]);
  });

  it('is deleted even if it was switched off on a phone whose clock is fast', async () => {
    lamp.fillSlot(201, wakeupRoutineCommands());
    storeInApp(createWakeupRoutine(['lamp'], { isEnabled: false }));
    receiveQueue({ since: Date.now() + 60 * ONE_MINUTE });
    await home.pass(5000);

    expect(lamp.stored).toEqual({});
    expect(readQueue('lamp')).toEqual([]);
  });
});

it('a lamp keeps a routine that another phone has added since the app last read the home', async () => {
  await homeSync.run();
  lamp.fillSlot(201, wakeupRoutineCommands());
  const routines = [createWakeupRoutine(['lamp'])];
  vi.mocked(cloudService.syncDataFromCloud).mockResolvedValue({ configuration: {}, routines });

  queueCheck('lamp', 201);
  await home.pass(5000);

  expect(lamp.stored).toEqual({ 201: wakeupRoutineCommands() });
});

describe('while the cloud is down,', () => {
  beforeEach(() => {
    vi.mocked(cloudService.syncDataFromCloud).mockRejectedValue(new Error('offline'));
  });

  it.each([
    ['', () => {}],
    [', even if its slot was already waiting for the cloud', () => queueCheck('lamp', 201)],
  ])('a lamp that comes back loses a routine that the user has removed%s', async (_, prepare) => {
    const routine = createRoutine(createWakeupRoutine(['lamp']));
    await home.untilAnswered();
    prepare();
    await home.pass(ONE_MINUTE);

    home.connect(lamp, { status: 'unreachable' });
    removeRoutine(routine);
    await home.pass(ONE_MINUTE);
    home.connect(lamp);
    await home.pass(3000);

    expect(lamp.stored).toEqual({});
    expect(readQueue('lamp')).toEqual([]);
  });

  describe('a removal that was queued before the app’s start', () => {
    const LONG_AGO = 1;
    beforeEach(() => lamp.fillSlot(201, wakeupRoutineCommands()));

    it('waits until the app has read from the cloud what other phones have changed', async () => {
      receiveQueue({ since: LONG_AGO });
      await home.pass(ONE_MINUTE);
      expect(lamp.stored).toEqual({ 201: wakeupRoutineCommands() });

      vi.mocked(cloudService.syncDataFromCloud).mockResolvedValue({ configuration: {} });
      await home.pass(ONE_MINUTE);
      expect(lamp.stored).toEqual({});
    });

    it('is carried out at once if this phone hasn’t even reported it to the cloud', async () => {
      noteUnsavedChange('routines', 201, 'removed');
      receiveQueue({ since: LONG_AGO });
      await home.pass(5000);
      expect(lamp.stored).toEqual({});
    });
  });
});

function sendInvalidList(): void {
  const list = { type: 'routine_list', routines: [{ id: { toString: 1 } }, { id: 5 }] };
  lamp.overrideAnswer = ({ action }) => (action === 'list' ? list : undefined);
}

function changeNameOfLamp(): void {
  home.store.dispatch(deviceActions.updateDevice({ localDeviceId: 'lamp', name: 'Hall' }));
}

/** Fills the lamp's queue from outside, as another phone or an earlier run of the app does. */
function receiveQueue({ since }: { since: number }): void {
  home.store.dispatch(
    deviceActions.updateDevice({
      localDeviceId: 'lamp',
      routinesRequireUpdate: [201],
      routinesRequireUpdateSince: since,
    }),
  );
}
