import { beforeEach, expect, it } from 'vitest';
import { createRandom } from '#/core/testing/createRandom';
import { getRoutines, type Routine } from '#/devices/schedules/routinesSlice';
import type { TestDevice } from '../testing/openTestHome';
import { createWakeupRoutine, lampTask, wakeupRoutineCommands } from '../testing/schedules';
import { readQueue } from './slotQueue';
import { openRoutineHome, type RoutineHome } from './testing/openRoutineHome';
import { createRoutine, editRoutine, removeRoutine, switchOffRoutine } from './testing/userRoutines';

// The user changes up to three routines of two lamps, which fail at random. The same seed always leads to the same
// events. A failed test prints the events since the lamps were last up to date, with the routines in the app after each
// event. Start with the failed seed that prints the fewest events.

let home: RoutineHome;
beforeEach(() => {
  home = openRoutineHome();
});

const seeds = Array.from({ length: 40 }, (_, index) => index + 1);

it.each(seeds)(
  'lamps that work again get exactly the routines in the app, and nothing is left to do (random seed %d)',
  async (seed) => {
    const lamps = [home.addDevice('left'), home.addDevice('right')];
    const letHappen = createRandomEvents(seed, lamps);

    // Each round has one event more than the last one, so faults tend to show after few events.
    for (let round = 1; round <= 28; round++) {
      const events = [`The lamps are up to date. ${describeRoutines()}`];
      for (let count = 1; count <= round; count++) events.push(await letHappen());

      for (const lamp of lamps) {
        lamp.recover();
        home.setConnection(lamp.device.localDeviceId);
      }
      await home.pass(60_000);

      for (const lamp of lamps) {
        const { localDeviceId } = lamp.device;
        expect(lamp.stored, events.join('\n')).toEqual(getCommandsInApp(localDeviceId));
        expect(readQueue(localDeviceId), events.join('\n')).toEqual([]);
      }
    }
  },
);

const readRoutines = () => getRoutines(home.store.getState());

/** Returns a text such as "Routines: 201 at 7:30 on left,right; 202 at 9:30 on left (off)". */
function describeRoutines(): string {
  const routines = readRoutines().map(
    ({ id, hour, tasks, isEnabled }) =>
      `${id} at ${hour}:30 on ${tasks[0]!.devices}${isEnabled ? '' : ' (off)'}`,
  );
  return `Routines: ${routines.join('; ') || 'none'}`;
}

/** Returns the commands that a lamp should have stored according to the app, by slot. */
function getCommandsInApp(lamp: string): Record<number, string> {
  const routines = readRoutines().filter(
    ({ isEnabled, tasks }) => isEnabled && tasks.some(({ devices }) => devices.includes(lamp)),
  );
  return Object.fromEntries(routines.map(({ id, hour }) => [id, wakeupRoutineCommands(`${hour}:30`)]));
}

/** Returns a function that lets a random event happen, waits for a moment, and describes both. */
function createRandomEvents(seed: number, lamps: TestDevice[]): () => Promise<string> {
  const random = createRandom(seed);
  const pick = <T>(list: readonly T[]): T => list[Math.floor(random() * list.length)]!;
  const pickHour = () => Math.floor(24 * random());
  const pickRoutine = (): Routine | undefined => pick(readRoutines()); // undefined if there are none
  const bothLamps = ['left', 'right'];

  const events: Record<string, (lamp: TestDevice) => void> = {
    'The user adds a routine': () => {
      const id = [201, 202, 203].find((free) => readRoutines().every((routine) => routine.id !== free));
      if (id) createRoutine(createWakeupRoutine(bothLamps, { id, hour: pickHour() }));
    },
    'The user changes the time and the lamps of a routine': ({ device }) => {
      const routine = pickRoutine();
      if (!routine) return;
      const tasks = [lampTask(pick([bothLamps, [device.localDeviceId]]))];
      editRoutine(routine, { hour: pickHour(), tasks });
    },
    'The user switches a routine on or off': () => {
      const routine = pickRoutine();
      if (routine?.isEnabled) switchOffRoutine(routine);
      else if (routine) createRoutine({ ...routine, isEnabled: true }); // is sent to the lamps like a new one
    },
    'The user removes a routine': () => {
      const routine = pickRoutine();
      if (routine) removeRoutine(routine);
    },
    'The lamp goes out of reach': (lamp) =>
      home.setConnection(lamp.device.localDeviceId, { status: 'unreachable' }),
    'The lamp comes back': (lamp) => home.setConnection(lamp.device.localDeviceId),
    'The lamp ignores commands': (lamp) => lamp.ignore(),
    'The lamp refuses commands': (lamp) => lamp.refuse('Busy'),
    'The lamp carries out commands, but doesn’t answer': (lamp) => lamp.loseAnswers(),
    'The lamp works again': (lamp) => lamp.recover(),
  };

  return async () => {
    const [name, happen] = pick(Object.entries(events));
    const lamp = pick(lamps);
    happen(lamp);
    // Lamps answer after 5 ms, so the next event may come before or after the answer, or after all retries.
    const pause = pick([0, 0, 3, 7, 50, 5000]);
    await home.pass(pause);
    const received = lamps
      .map((each) => `${each.device.localDeviceId} gets [${each.takeCommands()}]`)
      .join(', ');
    return `${name} (${lamp.device.localDeviceId}), and ${pause} ms pass: ${received}. ${describeRoutines()}`;
  };
}
