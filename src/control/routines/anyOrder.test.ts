import { afterEach, beforeEach, expect, it } from 'vitest';
import { createRandom } from '#/communication/managers/testing/createRandom';
import { getRoutines, type Routine } from '#/devices/schedules/routinesSlice';
import { openTestHome, type TestDevice, type TestHome } from '../testing/openTestHome';
import { createWakeupRoutine, lampTask, wakeupRoutineCommands } from '../testing/schedules';
import { RoutineQueueWorker } from './RoutineQueueWorker';
import { readQueue } from './slotQueue';
import { createRoutine, editRoutine, removeRoutine, switchOffRoutine } from './testing/userRoutines';

// Each test lets routines and lamps change at random. Then all lamps are reachable again. They must end up with exactly
// the routines that the app has, and nothing may be left in the queue of changes for them.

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

type Happening = (lamp: TestDevice, random: () => number) => void;

const events: [name: string, Happening][] = [
  ['a routine is created', createAnyRoutine],
  ['a routine is edited', editAnyRoutine],
  ['a routine is switched on or off', switchAnyRoutine],
  ['a routine is removed', removeAnyRoutine],
  ['the lamp goes out of reach', (lamp) => home.connect(lamp, { status: 'offline' })],
  ['the lamp comes back', (lamp) => home.connect(lamp)],
  ['the lamp begins to ignore commands', (lamp) => lamp.ignore()],
  ['the lamp begins to refuse commands', (lamp) => lamp.refuse('Busy')],
  ['the lamp begins to carry out commands without an answer', (lamp) => lamp.loseAnswers()],
  ['the lamp works normally again', (lamp) => lamp.recover()],
];

const seeds = Array.from({ length: 40 }, (_, index) => index + 1);

it.each(seeds)('lamps end up with the routines in the app, whatever happens (seed %d)', async (seed) => {
  const random = createRandom(seed);
  const history: string[] = [];

  for (let round = 1; round <= 20; round++) {
    history.push(`Round ${round}:`);
    for (let step = 0; step < 20; step++) history.push(await letAnythingHappen(random));
    await letAllLampsWorkAgain();

    for (const lamp of lamps) {
      const { localDeviceId } = lamp.device;
      const whatHappened = `the routines of the lamp "${localDeviceId}" after these events:\n${history.join('\n')}\n`;
      expect(lamp.stored, whatHappened).toEqual(getExpectedSlots(localDeviceId));
      expect(readQueue(localDeviceId), whatHappened).toEqual([]);
    }
  }
});

/** Lets a random event happen, waits for a random time, and returns a description of both. */
async function letAnythingHappen(random: () => number): Promise<string> {
  const pick = <T>(list: readonly T[]): T => list[Math.floor(random() * list.length)]!;
  const [name, happen] = pick(events);
  const lamp = pick(lamps);
  happen(lamp, random);
  // Lamps answer after 5 ms, so the next event may come before or after the answer, or after all retries.
  const pause = pick([0, 0, 3, 7, 50, 5000]);
  await home.pass(pause);
  return `${lamp.device.localDeviceId}: ${name}, and ${pause} ms pass`;
}

async function letAllLampsWorkAgain(): Promise<void> {
  for (const lamp of lamps) {
    lamp.recover();
    home.connect(lamp);
  }
  await home.pass(60_000);
}

/** Returns what a lamp should store: its enabled routines, each in the slot with the routine's number. */
function getExpectedSlots(lamp: string): Record<number, string> {
  const slots: Record<number, string> = {};
  for (const { id, hour, isEnabled, tasks } of getAllRoutines()) {
    const [onlyTask] = tasks;
    if (isEnabled && onlyTask!.devices.includes(lamp)) slots[id] = wakeupRoutineCommands({ hour });
  }
  return slots;
}

function getAllRoutines(): Routine[] {
  return getRoutines(home.store.getState());
}

function pickRoutine(random: () => number): Routine | undefined {
  return getAllRoutines()[Math.floor(random() * getAllRoutines().length)];
}

/** Creates a routine, but never more than three, so that many events are about the same routine. */
function createAnyRoutine(_lamp: TestDevice, random: () => number): void {
  const id = [201, 202, 203].find((free) => getAllRoutines().every((routine) => routine.id !== free));
  if (id) createRoutine(createWakeupRoutine(lampIds, { id, hour: Math.floor(24 * random()) }));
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
  else if (routine) createRoutine({ ...routine, isEnabled: true }); // switching on sends it to the lamps like a new one
}

function removeAnyRoutine(_lamp: TestDevice, random: () => number): void {
  const routine = pickRoutine(random);
  if (routine) removeRoutine(routine);
}
