import { afterEach, beforeEach, expect, it } from 'vitest';
import { createRandom } from '#/communication/managers/testing/createRandom';
import { getRoutines } from '#/devices/schedules/routinesSlice';
import { openTestHome, type TestDevice, type TestHome } from '../testing/openTestHome';
import { wakeupRoutineCommands } from '../testing/schedules';
import { RoutineQueueWorker } from './RoutineQueueWorker';
import { readQueue } from './slotQueue';
import { letRandomEventsHappen } from './testing/letRandomEventsHappen';

// The user creates, edits, switches and removes routines, while lamps go out of reach or ignore commands. When all
// lamps work again, they must have exactly the routines that the app has.

let home: TestHome;
let lamps: TestDevice[];
let worker: RoutineQueueWorker;
beforeEach(() => {
  home = openTestHome();
  lamps = [home.addDevice('left'), home.addDevice('right')];
  worker = new RoutineQueueWorker(); // sends routines to the lamps
});
afterEach(() => {
  worker.stop();
  home.close();
});

const seeds = Array.from({ length: 40 }, (_, index) => index + 1);

it.each(seeds)(
  'after random changes and failures, lamps have the routines in the app (seed %d)',
  async (seed) => {
    const random = createRandom(seed);

    for (let round = 1; round <= 20; round++) {
      const history = await letRandomEventsHappen(20, { home, lamps, random });
      await letAllLampsWorkAgain();

      for (const lamp of lamps) {
        const { localDeviceId } = lamp.device;
        const message = `"${localDeviceId}" was right until round ${round}, in which:\n${history}\n`;
        expect(lamp.stored, message).toEqual(getCommandsInApp(localDeviceId));
        expect(readQueue(localDeviceId), message).toEqual([]);
      }
    }
  },
);

async function letAllLampsWorkAgain(): Promise<void> {
  for (const lamp of lamps) {
    lamp.recover();
    home.connect(lamp);
  }
  await home.pass(60_000);
}

/** Returns the commands that a lamp should store: those of its enabled routines, by routine number. */
function getCommandsInApp(lamp: string): Record<number, string> {
  const slots: Record<number, string> = {};
  for (const { id, hour, isEnabled, tasks } of getRoutines(home.store.getState())) {
    const [onlyTask] = tasks;
    if (isEnabled && onlyTask!.devices.includes(lamp)) slots[id] = wakeupRoutineCommands({ hour });
  }
  return slots;
}
