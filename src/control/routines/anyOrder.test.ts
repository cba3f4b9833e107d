import { afterEach, beforeEach, expect, test } from 'vitest';
import { createRandom } from '#/communication/managers/testing/createRandom';
import { getRoutines, type Routine, routineActions } from '#/devices/schedules/routinesSlice';
import { openTestHome, type TestDevice, type TestHome } from '../testing/openTestHome';
import { lampTask, wakeup } from '../testing/schedules';
import { RoutineQueueWorker } from './RoutineQueueWorker';
import { routineState } from './routineState';

const { addRoutineToAllDevices, deleteRoutineFromAllDevices, updateRoutineOnAllDevices } = routineState;
const { updateRoutine, deleteRoutine } = routineActions;
const lampIds = ['a', 'b'];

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

const routines = (): Routine[] => getRoutines(home.store.getState());
const anyRoutine = (random: () => number): Routine | undefined =>
  routines()[Math.floor(random() * routines().length)];

/** Everything that can happen to routines and lamps. */
const events: ((lamp: TestDevice, random: () => number) => void)[] = [
  (_lamp, random) => {
    const id = [201, 202, 203].find((free) => !routines().some((routine) => routine.id === free));
    if (!id) return;
    const routine = wakeup(lampIds, { id, hour: Math.floor(24 * random()) });
    home.store.dispatch(updateRoutine(routine));
    addRoutineToAllDevices(routine, []);
  },
  (lamp, random) => {
    const before = anyRoutine(random);
    if (!before) return;
    const devices = random() < 0.5 ? lampIds : [lamp.device.localDeviceId];
    const after = { ...before, hour: Math.floor(24 * random()), tasks: [lampTask(devices)] };
    home.store.dispatch(updateRoutine(after));
    updateRoutineOnAllDevices(before, after);
  },
  (_lamp, random) => {
    const before = anyRoutine(random);
    if (!before) return;
    const after = { ...before, isEnabled: !before.isEnabled };
    home.store.dispatch(updateRoutine(after));
    if (after.isEnabled) addRoutineToAllDevices(after, []);
    else deleteRoutineFromAllDevices(after);
  },
  (_lamp, random) => {
    const gone = anyRoutine(random);
    if (!gone) return;
    home.store.dispatch(deleteRoutine(gone.id));
    deleteRoutineFromAllDevices(gone);
  },
  (lamp) => home.connect(lamp, { status: 'offline' }),
  (lamp) => home.connect(lamp),
  (lamp) => {
    lamp.overrideAnswer = () => null;
  },
  (lamp) => {
    lamp.overrideAnswer = () => ({ type: 'error', error: 'Busy' });
  },
  // The lamp carries out commands, but its answers are lost.
  (lamp) => {
    lamp.overrideAnswer = (message) => {
      lamp.slots.handle(message);
      return null;
    };
  },
  (lamp) => {
    lamp.overrideAnswer = () => undefined;
  },
];

test.each(Array.from({ length: 40 }, (_, seed) => seed + 1))(
  'lamps end up with the routines in the store, whatever happens (%d)',
  async (seed) => {
    const random = createRandom(seed);
    const pick = <T>(list: readonly T[]): T => list[Math.floor(random() * list.length)]!;
    for (let round = 0; round < 20; round++) {
      for (let step = 0; step < 20; step++) {
        pick(events)(pick(lamps), random);
        await home.pass(pick([0, 0, 3, 7, 50, 5000]));
      }
      // End all faults.
      for (const lamp of lamps) {
        lamp.overrideAnswer = () => undefined;
        home.connect(lamp);
      }
      await home.pass(60_000);
      for (const lamp of lamps) {
        const { localDeviceId } = lamp.device;
        const expected = routines().filter(
          ({ isEnabled, tasks }) => isEnabled && tasks[0]!.devices.includes(localDeviceId),
        );
        const hours = Object.entries(lamp.stored).map(([id, commands]) => [id, commands.split(' ')[2]]);
        expect(hours).toEqual(expected.map(({ id, hour }) => [`${id}`, `${hour}`]));
        expect(home.record(localDeviceId).routinesRequireUpdate ?? []).toEqual([]);
      }
    }
  },
);
