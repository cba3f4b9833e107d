import { CommandRoutineAction, CommandType } from '#/communication/clients/commands';
import { getState } from '#/core/store/storeAccess';
import { getDeviceById } from '#/devices/devicesSlice';
import { getEffects } from '#/devices/effects/effectsSlice';
import type { Timer } from '#/devices/schedules/timersSlice';
import { sendCommand } from '../deviceOperations';
import { updateDeviceSlot } from './freeSlots';
import { isRefusal, Refusal } from './slotCommands';
import { getTimerPut } from './slotPuts';

export const timerState = {
  /** Completes when every device that can be reached has taken it, fails with the first failure. */
  async addTimerToDevice(timer: Timer): Promise<void> {
    const state = getState();
    const answers = timer.tasks.flatMap((task) =>
      task.devices.map((localDeviceId) => {
        const put = getTimerPut(timer, task, getDeviceById(localDeviceId)(state), getEffects(state));
        return put && sendCommand(localDeviceId, CommandType.ROUTINE, put);
      }),
    );
    await Promise.all(answers);
  },

  /** From all that hold it, even those that are no longer in its tasks. */
  async deleteTimerFromDevice({ id, savedDevices = [] }: Timer): Promise<void> {
    const command = { action: CommandRoutineAction.DELETE, id: String(id) };
    const answers = savedDevices.map((localDeviceId) =>
      sendCommand(localDeviceId, CommandType.ROUTINE, command)?.catch((error) => {
        // It ran out meanwhile.
        if (!isRefusal(error, Refusal.UNKNOWN)) throw error;
      }),
    );
    await Promise.all(answers);
  },

  updateDeviceSlot,
};

/** What screens do with the timers on the devices. */
export const useTimerState = () => timerState;
