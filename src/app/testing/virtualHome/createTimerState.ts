import { sleep } from '#/core/time';
import type { Timer } from '#/devices/schedules/timersSlice';
import { runFor } from './virtualTime';

const ANSWER_MS = 50;

/** What the lamps do with timers, in the place of those that the app would talk to. */
export const createTimerState = (countdowns: Map<number, number>) => ({
  async addTimerToDevice({ id, duration, tasks }: Timer): Promise<string[]> {
    countdowns.set(id, runFor(undefined, Date.now) + duration);
    await sleep(ANSWER_MS);
    return tasks.flatMap(({ devices }) => devices);
  },
  async deleteTimerFromDevice({ id }: Timer): Promise<void> {
    countdowns.delete(id);
    await sleep(ANSWER_MS);
  },
  updateDeviceSlot() {},
});
