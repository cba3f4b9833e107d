import { afterEach, beforeEach, expect, it } from 'vitest';
import { createRandom } from '#/communication/managers/testing/createRandom';
import { getRoutines, type Routine } from '#/devices/schedules/routinesSlice';
import { openTestHome, type TestDevice, type TestHome } from '../testing/openTestHome';
import { lampTask, wakeup, wakeupCommands } from '../testing/schedules';
import { RoutineQueueWorker } from './RoutineQueueWorker';
import { readQueue } from './slotQueue';
import { createRoutine, editRoutine, removeRoutine, switchOffRoutine } from './testing/userRoutines';

const lampIds = ['left', 'right'];

let home: TestHome;
let lamps: TestDevice[];
let worker: RoutineQueueWorker;
beforeEach(() => {
  home = openTestHome();
  lamps = lampIds.map((id) => home.addDevice(id));
  worker = new RoutineQueueWorker();
});
afterEach(() => {
  worker.stop();
  home.close();
});

/** Everything that can happen to routines and lamps. */
const events: ((lamp: TestDevice, random: () => number) => void)[] = [
  createAnyRoutine,
  editAnyRoutine,
  switchAnyRoutine,
  removeAnyRoutine,
  (lamp) => home.connect(lamp, { status: 'offline' }),
  (lamp) => home.connect(lamp),
  (lamp) => lamp.ignore(),
  (lamp) => lamp.refuse('Busy'),
  (lamp) => lamp.loseAnswers(),
  (lamp) => lamp.recover(),
];

const seeds = Array.from({ length: 40 }, (_, index) => index + 1);

it.each(seeds)('lamps end up with the routines in the store, whatever happens (seed %d)', async (seed) => {
  const random = createRandom(seed);
  const pick = <T>(list: readonly T[]): T => list[Math.floor(random() * list.length)]!;

  for (let round = 0; round < 20; round++) {
    for (let step = 0; step < 20; step++) {
      pick(events)(pick(lamps), random);
      await home.pass(pick([0, 0, 3, 7, 50, 5000]));
    }

    for (const lamp of lamps) {
      lamp.recover();
      home.connect(lamp);
    }
    await home.pass(60_000);

    for (const lamp of lamps) {
      const { localDeviceId } = lamp.device;
      expect(lamp.stored).toEqual(getExpectedSlots(localDeviceId));
      expect(readQueue(localDeviceId)).toEqual([]);
    }
  }
});

/** Returns the commands of all enabled routines for a lamp, by slot. */
function getExpectedSlots(lamp: string): Record<number, string> {
  const slots: Record<number, string> = {};
  for (const { id, hour, isEnabled, tasks } of getAllRoutines())
    if (isEnabled && tasks[0]!.devices.includes(lamp)) slots[id] = wakeupCommands({ hour });
  return slots;
}

function getAllRoutines(): Routine[] {
  return getRoutines(home.store.getState());
}

function pickRoutine(random: () => number): Routine | undefined {
  return getAllRoutines()[Math.floor(random() * getAllRoutines().length)];
}

function createAnyRoutine(_lamp: TestDevice, random: () => number): void {
  const id = [201, 202, 203].find((free) => getAllRoutines().every((routine) => routine.id !== free));
  if (id) createRoutine(wakeup(lampIds, { id, hour: Math.floor(24 * random()) }));
}

function editAnyRoutine(lamp: TestDevice, random: () => number): void {
  const routine = pickRoutine(random);
  if (!routine) return;
  const devices = random() < 0.5 ? lampIds : [lamp.device.localDeviceId];
  editRoutine(routine, { hour: Math.floor(24 * random()), tasks: [lampTask(devices)] });
}

function switchAnyRoutine(_lamp: TestDevice, random: () => number): void {
  const routine = pickRoutine(random);
  if (routine?.isEnabled) switchOffRoutine(routine);
  else if (routine) createRoutine({ ...routine, isEnabled: true });
}

function removeAnyRoutine(_lamp: TestDevice, random: () => number): void {
  const routine = pickRoutine(random);
  if (routine) removeRoutine(routine);
}
