import { sleep } from '#/core/time';
import type { Timer } from '#/devices/schedules/timersSlice';
import { runAs } from './virtualTime';

const ANSWER_MS = 50;

/** Creates a replacement for the module that sends timers to lamps. It simulates the lamps. */
export const createTimerCommands = (countdowns: Map<number, number>) => ({
  async addTimerToDevice({ id, duration, tasks }: Timer): Promise<string[]> {
    countdowns.set(id, runAs(undefined, Date.now) + duration);
    await sleep(ANSWER_MS);
    return tasks.flatMap(({ devices }) => devices);
  },
  async deleteTimerFromDevice({ id }: Timer): Promise<void> {
    countdowns.delete(id);
    await sleep(ANSWER_MS);
  },
  updateDeviceSlot() {},
});
