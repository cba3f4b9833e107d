import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { cloudService } from '#/communication/cloud/api/cloudService';
import { settingsSyncActions } from '#/communication/cloud/sync/settingsSyncSlice';
import { deviceActions } from '#/devices/devicesSlice';
import { type Routine, routineActions } from '#/devices/schedules/routinesSlice';
import { openTestHome, type TestDevice, type TestHome } from '../testing/openTestHome';
import { lampTask, wakeup, wakeupCommands } from '../testing/schedules';
import { RoutineQueueWorker } from './RoutineQueueWorker';
import { routineCommands } from './routineCommands';
import { queueCheck, queueUserChange, readQueue } from './slotQueue';
import { createRoutine, editRoutine, removeRoutine } from './testing/userRoutines';

// The routine `wakeup` has the number 201. Lamps store it in the slot with this number.

let home: TestHome;
/** A lamp with room for a single routine. */
let lamp: TestDevice;
let worker: RoutineQueueWorker;
beforeEach(() => {
  home = openTestHome();
  lamp = home.addDevice('lamp', { slotCount: 1 });
  worker = new RoutineQueueWorker();
});
afterEach(() => {
  worker.stop();
  home.close();
});

const storeInApp = (routine: Routine) => home.store.dispatch(routineActions.updateRoutine(routine));

it('updates a lamp within three seconds of its return', async () => {
  const routine = createRoutine(wakeup(['lamp']));
  await home.untilAnswered();
  home.connect(lamp, { status: 'unreachable' });
  editRoutine(routine, { hour: 7 });
  await home.pass(60_000);
  expect(lamp.stored).toEqual({ 201: wakeupCommands() });
  expect(readQueue('lamp')).toEqual([201]);
  lamp.takeCommands();

  home.connect(lamp);
  await home.pass(3000);

  expect(lamp.takeCommands()).toEqual(['list', 'delete 201', 'put 201']);
  expect(lamp.stored).toEqual({ 201: wakeupCommands({ hour: 7 }) });
  expect(readQueue('lamp')).toEqual([]);
});

describe('a change that a lamp hasn’t carried out', () => {
  it.each([
    ['doesn’t answer the new version', () => lamp.ignore('put')],
    ['refuses the new version', () => lamp.refuse('Busy', 'put')],
    ['doesn’t answer the deletion of the old version', () => lamp.ignore('delete')],
  ])('is repeated if the lamp %s', async (_, failLamp) => {
    const routine = createRoutine(wakeup(['lamp']));
    await home.untilAnswered();

    failLamp();
    editRoutine(routine, { minute: 45 });
    await home.pass(30_000);
    expect(readQueue('lamp')).toEqual([201]);

    lamp.recover();
    await home.pass(60_000);
    expect(lamp.stored).toEqual({ 201: wakeupCommands({ minute: 45 }) });
    expect(readQueue('lamp')).toEqual([]);
  });

  it('stays in the queue if the lamp disconnects after deleting the old version', async () => {
    const routine = createRoutine(wakeup(['lamp']));
    await home.untilAnswered();
    lamp.onNext('delete', () => home.connect(lamp, { status: 'offline' }));

    editRoutine(routine, { minute: 45 });
    await home.pass(3000);

    expect(lamp.stored).toEqual({});
    expect(readQueue('lamp')).toEqual([201]);
  });

  it('is retried with backoff, and at once after the next change', async () => {
    storeInApp(wakeup(['lamp']));
    lamp.refuse('Busy', 'put');
    queueUserChange('lamp', 201);
    await home.pass(10 * 60_000);
    // The cloud is read before each attempt.
    expect(vi.mocked(cloudService.syncDataFromCloud).mock.calls.length).toBeLessThan(15);

    lamp.recover();
    queueUserChange('lamp', 201);
    await home.pass(1500);
    expect(lamp.stored).toEqual({ 201: wakeupCommands() });
    expect(readQueue('lamp')).toEqual([]);
  });
});

describe('a lamp whose slots can’t be listed still gets its routines', () => {
  it.each([
    ['it doesn’t answer', () => lamp.ignore('list')],
    [
      'it sends an invalid list',
      () => {
        const list = { type: 'routine_list', routines: [{ id: { toString: 1 } }, { id: 5 }] };
        lamp.overrideAnswer = ({ action }) => (action === 'list' ? list : undefined);
      },
    ],
  ])('if %s at first', async (_, failLamp) => {
    failLamp();
    storeInApp(wakeup(['lamp']));
    queueUserChange('lamp', 201);
    await home.pass(5000);

    lamp.recover();
    await home.pass(15_000);

    expect(lamp.stored).toEqual({ 201: wakeupCommands() });
    expect(readQueue('lamp')).toEqual([]);
  });
});

describe('a full lamp', () => {
  it('is tried again only after a change that may have made room', async () => {
    const first = createRoutine(wakeup(['lamp']));
    storeInApp(wakeup(['lamp'], { id: 202 }));
    await home.untilAnswered();
    queueUserChange('lamp', 202);
    await home.pass(60_000);
    // The app checks its queues after each change of a device, such as a new name.
    home.store.dispatch(deviceActions.updateDevice({ localDeviceId: 'lamp', name: 'Hall' }));
    await home.pass(5000);
    expect(lamp.takeCommands().filter((command) => command === 'put 202')).toHaveLength(1);
    expect(readQueue('lamp')).toEqual([202]);

    removeRoutine(first);
    await home.pass(5000);
    expect(lamp.stored).toEqual({ 202: wakeupCommands() });
    expect(readQueue('lamp')).toEqual([]);
  });

  it('gets its routine if another phone has filled and cleared it between two attempts', async () => {
    const listSlots = () => void routineCommands.fetchRoutineInfoList('lamp');
    storeInApp(wakeup(['lamp'], { id: 202 }));
    lamp.onNext('put', () => lamp.fillSlot(203, wakeupCommands()));
    queueUserChange('lamp', 202);
    await home.pass(20);

    listSlots();
    await home.pass(20);
    lamp.slots.handle({ action: 'delete', id: '203' });
    listSlots();
    await home.pass(20);
    expect(lamp.stored).toEqual({});

    await home.pass(5000);
    expect(lamp.stored).toEqual({ 202: wakeupCommands() });
  });
});

describe('a routine that changes while its lamp is busy', () => {
  it('reaches the lamp in its latest version', async () => {
    const routine = wakeup(['lamp']);
    storeInApp(routine);
    lamp.onNext('put', () => editRoutine(routine, { hour: 9 }));

    queueUserChange('lamp', 201);
    await home.pass(5000);

    expect(lamp.stored).toEqual({ 201: wakeupCommands({ hour: 9 }) });
    expect(readQueue('lamp')).toEqual([]);
  });

  it('is deleted from the lamp if it was created, moved to another lamp and removed', async () => {
    queueUserChange('lamp', 201); // for an earlier routine with this number
    await home.pass(26);
    expect(lamp.takeCommands()).toEqual(['list', 'delete 201']);

    const routine = createRoutine(wakeup(['lamp']));
    const moved = editRoutine(routine, { tasks: [lampTask(['other'])] });
    removeRoutine(moved);
    await home.pass(30_000);

    expect(lamp.stored).toEqual({});
    expect(readQueue('lamp')).toEqual([]);
  });

  it('is deleted from the lamp if the lamp was removed from it before receiving it', async () => {
    queueUserChange('lamp', 202);
    await home.pass(11);
    expect(lamp.takeCommands()).toEqual(['list']);

    const routine = createRoutine(wakeup(['lamp']));
    editRoutine(routine, { tasks: [lampTask(['elsewhere'])] });
    await home.pass(5000);

    expect(lamp.takeCommands()).toContain('put 201');
    expect(lamp.stored).toEqual({});
    expect(readQueue('lamp')).toEqual([]);
  });
});

describe('a routine that doesn’t belong on the lamp', () => {
  it.each([
    ['was removed', () => {}],
    ['was switched off', () => storeInApp(wakeup(['lamp'], { isEnabled: false }))],
    ['is for another lamp', () => storeInApp(wakeup(['elsewhere']))],
  ])('is deleted if it %s', async (_, changeInApp) => {
    lamp.fillSlot(201, wakeupCommands());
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

  it('is deleted even if the phone that switched it off has a clock that is an hour fast', async () => {
    lamp.fillSlot(201, wakeupCommands());
    storeInApp(wakeup(['lamp'], { isEnabled: false }));
    home.store.dispatch(
      deviceActions.updateDevice({
        localDeviceId: 'lamp',
        routinesRequireUpdate: [201],
        routinesRequireUpdateSince: Date.now() + 60 * 60_000,
      }),
    );
    await home.pass(5000);

    expect(lamp.stored).toEqual({});
    expect(readQueue('lamp')).toEqual([]);
  });
});

describe('while the cloud is down', () => {
  beforeEach(() => {
    vi.mocked(cloudService.syncDataFromCloud).mockRejectedValue(new Error('offline'));
  });

  it.each([
    ['loses a routine that was removed on this phone', () => {}],
    ['loses it even if its slot was checked before', () => queueCheck('lamp', 201)],
  ])('a lamp that comes back %s', async (_, checkSlot) => {
    const routine = createRoutine(wakeup(['lamp']));
    await home.untilAnswered();
    checkSlot();
    await home.pass(60_000);

    home.connect(lamp, { status: 'unreachable' });
    removeRoutine(routine);
    await home.pass(60_000);
    home.connect(lamp);
    await home.pass(3000);

    expect(lamp.stored).toEqual({});
    expect(readQueue('lamp')).toEqual([]);
  });

  describe('the removal of a routine that was queued before the app’s start', () => {
    const restoreQueue = () =>
      home.store.dispatch(
        deviceActions.updateDevice({
          localDeviceId: 'lamp',
          routinesRequireUpdate: [201],
          routinesRequireUpdateSince: 1,
        }),
      );
    beforeEach(() => lamp.fillSlot(201, wakeupCommands()));

    it('waits until the app knows what other phones have changed', async () => {
      restoreQueue();
      await home.pass(60_000);
      expect(lamp.stored).toEqual({ 201: wakeupCommands() });

      vi.mocked(cloudService.syncDataFromCloud).mockResolvedValue({ configuration: {} });
      await home.pass(60_000);
      expect(lamp.stored).toEqual({});
    });

    it('is carried out at once if no other phone can know of it', async () => {
      const notUploaded = { kind: 'removed' as const, parts: { '': '' } };
      home.store.dispatch(settingsSyncActions.noteOwnChanges({ routines: { 201: notUploaded } }));
      restoreQueue();
      await home.pass(5000);
      expect(lamp.stored).toEqual({});
    });
  });
});
