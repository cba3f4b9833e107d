/*
 * Runs the timer commands against simulated devices and compares what each one received, stored
 * and executed. Every test gets a fresh home, whose devices answer only as its time passes. A test
 * therefore starts a command, lets time pass through `outcomeOf`, and then looks at the devices or
 * the store.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { deviceActions } from '#/devices/devicesSlice';
import { type Timer, timerActions } from '#/devices/schedules/timersSlice';
import { openTestHome, type TestHome } from '../testing/openTestHome';
import { lampTask } from '../testing/schedules';
import { RoutineQueueWorker } from './RoutineQueueWorker';
import { timerState } from './timerState';

const { addTimerToDevice, deleteTimerFromDevice, updateDeviceSlot } = timerState;
const purifierProduct = { productId: '@tovra.cleaning.airpurifier1' };
/**
 * `change` is spread last, so it can replace the tasks as well. By default the timer has no
 * `runningUntil` and no `savedDevices`, as before its start.
 */
const timer = (devices: string[], change: Partial<Timer> = {}): Timer => ({
  id: 5,
  name: 'Tea',
  duration: 300_000,
  tasks: [lampTask(devices)],
  ...change,
});

let home: TestHome;
beforeEach(() => {
  home = openTestHome();
});
afterEach(() => home.close());

/** Gives the devices time to answer, and returns the result or the error. */
async function outcomeOf(run: Promise<unknown>, duration = 50): Promise<unknown> {
  // The handlers are attached before time passes, so a rejection in the meantime is already
  // handled. A command that resolves to nothing, such as a deletion, gives 'done'.
  const outcome = run.then(
    (result) => result ?? 'done',
    (error) => error,
  );
  await home.pass(duration);
  return outcome;
}

test('a timer switches all its lamps within reach, and no other devices in the room', async () => {
  const lamp = home.addDevice('lamp');
  const away = home.addDevice('away');
  const purifier = home.addDevice('purifier', purifierProduct);
  home.connect(away, { status: 'unreachable' });
  expect(await outcomeOf(addTimerToDevice(timer(['lamp', 'away', 'purifier'])))).toEqual(['lamp']);
  expect([away.received, purifier.received]).toEqual([[], []]);
  // The duration of 300,000 ms reaches the lamp as 300 seconds, in "R 300".
  expect(JSON.stringify(lamp.received)).toBe(
    '[{"type":"routine","action":"put","id":"5","scene":"","commands":"R 300;s 1;gbr 127 500;p 500;"}]',
  );
  home.clock.advance(300_000);
  expect(lamp.executed).toEqual(['s 1', 'gbr 127 500']);
});

// The device list passed to `timer` is empty because `tasks` in the change replaces it.
test('a timer with a scene sends the scene’s id', async () => {
  const lamp = home.addDevice('lamp');
  const task = { ...lampTask(['lamp']), lampTask: { power: true, brightness: 0, sceneId: 100 } };
  await outcomeOf(addTimerToDevice(timer([], { tasks: [task] })));
  expect(lamp.received).toMatchObject([{ scene: '100' }]);
});

test('if one device is full, the timer isn’t started on the others either', async () => {
  const lamp = home.addDevice('lamp');
  home.addDevice('full', {}, 0);
  const mute = home.addDevice('mute');
  // This device stores and deletes timers as told, but its answers get lost.
  mute.overrideAnswer = (message) => {
    mute.slots.handle(message);
    return null;
  };
  const start = addTimerToDevice(timer(['lamp', 'full', 'mute']));
  // All answers are awaited before the failure is reported, so the silent device needs far more
  // than the usual 50 ms. The error is that of 'full', which comes before 'mute' in the task.
  expect(await outcomeOf(start, 10_050)).toBe('No routine slots left');
  expect([lamp.takeCommands(), lamp.stored, mute.stored]).toEqual([['put 5', 'delete 5'], {}, {}]);
});

test('a stopped timer is deleted from all devices that have it, even former ones', async () => {
  const lamp = home.addDevice('lamp');
  const former = home.addDevice('former');
  const never = home.addDevice('never');
  await outcomeOf(addTimerToDevice(timer(['lamp', 'former'])));
  // The tasks and `savedDevices` differ on purpose: the deletion must follow `savedDevices`, so
  // 'former' gets it and 'never' doesn't.
  const running = timer(['lamp', 'never'], { savedDevices: ['lamp', 'former'] });
  expect(await outcomeOf(deleteTimerFromDevice(running))).toBe('done');
  expect([lamp.stored, former.stored, never.received]).toEqual([{}, {}, []]);
  // Deleting it again succeeds, because the timer may have expired in the meantime.
  expect(await outcomeOf(deleteTimerFromDevice(running))).toBe('done');
  // Only a refusal because the slot is unknown counts as deleted. Other errors reach the caller.
  lamp.overrideAnswer = () => ({ type: 'error', error: 'Busy' });
  expect(await outcomeOf(deleteTimerFromDevice(running))).toBe('Busy');
});

test('a lamp that comes back loses a timer that was stopped, but not one that runs again', async () => {
  const lamp = home.addDevice('lamp');
  const worker = new RoutineQueueWorker();
  const stopWhileAway = async () => {
    await outcomeOf(addTimerToDevice(timer(['lamp'])));
    home.connect(lamp, { status: 'unreachable' });
    const stopped = timer(['lamp'], { runningUntil: 0, savedDevices: ['lamp'] });
    home.store.dispatch(timerActions.updateTimer(stopped));
    await outcomeOf(deleteTimerFromDevice(stopped));
    home.connect(lamp);
  };
  await stopWhileAway();
  // The new start takes the queued deletion out of the queue. Otherwise, it would end the new run
  // within these five seconds.
  await outcomeOf(addTimerToDevice(timer(['lamp'])), 5000);
  expect(Object.keys(lamp.stored)).toEqual(['5']);
  await stopWhileAway();
  await home.pass(5000);
  expect([lamp.stored, home.store.getState().timers[5]?.savedDevices]).toEqual([{}, []]);
  worker.stop();
});

// The count stays between 0 and 16: a put at 0 leaves 0, and a delete at 16 leaves 16.
test.each([
  [0, 'put', 0],
  [3, 'put', 2],
  [3, 'delete', 4],
  [16, 'delete', 16],
] as const)('if a lamp can’t count its %i free slots, a "%s" leaves %i', (before, action, after) => {
  home.addDevice('lamp', { hardwareRevision: '1', firmwareVersion: 'V1.0.0.0', openSlotCount: before });
  updateDeviceSlot(timer(['lamp'], { savedDevices: ['lamp'] }), action);
  expect(home.record('lamp').openSlotCount).toBe(after);
});

test('requests the number of free slots from a lamp that can count them, even if it was removed from the timer', async () => {
  const lamp = home.addDevice('lamp');
  home.store.dispatch(deviceActions.updateDevice({ localDeviceId: 'lamp', openSlotCount: 1 }));
  // The lamp is only in `savedDevices`, not in the tasks. The result is the 6 that the lamp
  // reports, not 2 as counting up from the stored 1 would give.
  updateDeviceSlot(timer([], { savedDevices: ['lamp'] }), 'delete');
  await home.pass(50);
  expect([lamp.takeCommands(), home.record('lamp').openSlotCount]).toEqual([['count'], 6]);
});
