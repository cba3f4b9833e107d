import { beforeEach, expect, it } from 'vitest';
import { deviceActions } from '#/devices/devicesSlice';
import type { TestDevice } from '../testing/openTestHome';
import { createWakeupRoutine, wakeupRoutineCommands } from '../testing/schedules';
import { routineCommands } from './routineCommands';
import { readQueue } from './slotQueue';
import { openRoutineHome, type RoutineHome } from './testing/openRoutineHome';
import { createRoutine, removeRoutine } from './testing/userRoutines';

// A lamp without a free slot refuses a new routine. The app then waits until the list of the lamp's slots has changed
// before it sends the routine again. The lamp in these tests has room for a single routine.

const ONE_MINUTE = 60_000;

const first = createWakeupRoutine(['lamp'], { id: 201, hour: 6 });
const second = createWakeupRoutine(['lamp'], { id: 202, hour: 9 });
const AT_6_30 = wakeupRoutineCommands('06:30');
const AT_9_30 = wakeupRoutineCommands('09:30');

let home: RoutineHome;
let lamp: TestDevice;
beforeEach(() => {
  home = openRoutineHome();
  lamp = home.addDevice('lamp', { slotCount: 1 });
});

it('a full lamp gets a second routine when the first one is removed', async () => {
  createRoutine(first);
  createRoutine(second);
  await home.pass(ONE_MINUTE);
  expect(lamp.stored).toEqual({ 201: AT_6_30 });
  expect(readQueue('lamp')).toEqual([202]);

  removeRoutine(first);
  await home.untilUpdated();

  expect(lamp.stored).toEqual({ 202: AT_9_30 });
  expect(readQueue('lamp')).toEqual([]);
});

it('a full lamp is sent a second routine only once', async () => {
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

it('a lamp gets its routine even if another phone took the only slot for a moment', async () => {
  // The app has found the slot free, but the other phone fills it before the routine arrives.
  home.setConnection('lamp', { status: 'unreachable' });
  createRoutine(first);
  lamp.onNext('put', () => lamp.fillSlot(202, AT_9_30));
  home.setConnection('lamp');
  await home.untilAnswered();

  // The app lists the slot as taken, and then as free again, before it can retry.
  void routineCommands.fetchRoutineInfoList('lamp');
  await home.untilAnswered();
  expect(lamp.stored).toEqual({ 202: AT_9_30 });
  lamp.clearSlot(202);
  void routineCommands.fetchRoutineInfoList('lamp');
  await home.untilAnswered();
  expect(lamp.stored).toEqual({});

  await home.untilUpdated();
  expect(lamp.stored).toEqual({ 201: AT_6_30 });
});
