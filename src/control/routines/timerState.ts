import { CommandRoutineAction, CommandType } from '#/communication/clients/commands';
import { getState } from '#/core/store/storeAccess';
import { getDeviceById } from '#/devices/devicesSlice';
import { getEffects } from '#/devices/effects/effectsSlice';
import type { Timer } from '#/devices/schedules/timersSlice';
import { sendCommand } from '../deviceOperations';
import { updateDeviceSlot } from './freeSlots';
import { isRefusal, Refusal } from './slotCommands';
import { getTimerPut } from './slotPuts';

/** Puts the timer on each device that one of its tasks has words for; nothing for those out of reach. */
const putTimer = (timer: Timer): { localDeviceId: string; answer: Promise<true> }[] => {
  const state = getState();
  return timer.tasks.flatMap((task) =>
    task.devices.flatMap((localDeviceId) => {
      const put = getTimerPut(timer, task, getDeviceById(localDeviceId)(state), getEffects(state));
      const answer = put && sendCommand(localDeviceId, CommandType.ROUTINE, put);
      return answer ? { localDeviceId, answer } : [];
    }),
  );
};

/** A device that no longer has it, because the time was up, will do as well. */
async function deleteTimer(id: number, localDeviceId: string): Promise<void> {
  const command = { action: CommandRoutineAction.DELETE, id: String(id) };
  try {
    await sendCommand(localDeviceId, CommandType.ROUTINE, command);
  } catch (error) {
    if (!isRefusal(error, Refusal.UNKNOWN)) throw error;
  }
}

export const timerState = {
  /**
   * Names the devices that took it, once all that can be reached have; there may be none. Fails with
   * the first failure.
   */
  async addTimerToDevice(timer: Timer): Promise<string[]> {
    const puts = putTimer(timer);
    const outcomes = await Promise.allSettled(puts.map(({ answer }) => answer));
    const failure = outcomes.find((outcome) => outcome.status === 'rejected');
    if (!failure) return puts.map(({ localDeviceId }) => localDeviceId);
    // What did not start everywhere must not switch anything later on, even where only the answer was lost.
    for (const { localDeviceId } of puts) deleteTimer(timer.id, localDeviceId).catch(() => {});
    throw failure.reason;
  },

  /** From all that hold it, even those that are no longer in its tasks. */
  async deleteTimerFromDevice({ id, savedDevices = [] }: Timer): Promise<void> {
    await Promise.all(savedDevices.map((localDeviceId) => deleteTimer(id, localDeviceId)));
  },

  updateDeviceSlot,
};

/** What screens do with the timers on the devices. */
export const useTimerState = () => timerState;
