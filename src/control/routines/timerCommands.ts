import { asDerivedChange } from '#/communication/cloud/sync/syncSignals';
import { isConnected } from '#/communication/connections/findLink';
import { CommandRoutineAction, CommandType } from '#/communication/messages/commands';
import { dispatch, getState } from '#/core/store/storeAccess';
import { getDeviceById } from '#/devices/devicesSlice';
import { getEffects } from '#/devices/effects/effectsSlice';
import { getTimerById, type Timer, timerActions } from '#/devices/schedules/timersSlice';
import { sendCommand } from '../deviceOperations';
import { updateDeviceSlot } from './freeSlots';
import { isRefusal, listSlots, Refusal } from './slotCommands';
import { getTimerPut } from './slotPuts';
import { dequeueSlot, queueUserChange } from './slotQueue';

/** Sends a timer to its devices within reach, and returns their answers. Skips devices that have nothing to do. */
const putTimer = (timer: Timer): { localDeviceId: string; answer: Promise<true> }[] => {
  const state = getState();
  return timer.tasks.flatMap((task) =>
    task.devices.flatMap((localDeviceId) => {
      const put = getTimerPut(timer, task, getDeviceById(localDeviceId)(state), getEffects(state));
      // An earlier timer in this slot no longer has to be deleted, because the new one replaces it.
      if (put && isConnected(localDeviceId)) dequeueSlot(localDeviceId, timer.id, 'timerPut');
      const answer = put && sendCommand(localDeviceId, CommandType.ROUTINE, put);
      return answer ? { localDeviceId, answer } : [];
    }),
  );
};

/**
 * Deletes a timer from a device. Also resolves if the timer has already ended there. If the device is out of reach, the
 * deletion is queued.
 */
async function deleteTimer(id: number, localDeviceId: string): Promise<void> {
  const command = { action: CommandRoutineAction.DELETE, id: String(id) };
  const answer = sendCommand(localDeviceId, CommandType.ROUTINE, command);
  if (!answer) return queueUserChange(localDeviceId, id);
  try {
    await answer;
  } catch (error) {
    if (!isRefusal(error, Refusal.UNKNOWN)) throw error;
  }
}

/** Whether a device has a routine or timer in this slot. Undefined if the device doesn't answer. */
export async function isSlotUsed(localDeviceId: string, id: number): Promise<boolean | undefined> {
  try {
    await listSlots(localDeviceId);
  } catch {
    return undefined;
  }
  const { routineInfoList = [] } = getDeviceById(localDeviceId)(getState()) ?? {};
  return routineInfoList.some((slot) => slot.id === id);
}

/** Timers that are being stopped on this phone. The store shows them as running until all devices have answered. */
const timersBeingStopped = new Set<number>();

/** Whether this timer is running on the device. False while the timer is being stopped. */
export function isTimerOn(localDeviceId: string, id: number): boolean {
  const { runningUntil, savedDevices } = getTimerById(id)(getState()) ?? {};
  return Boolean(runningUntil && savedDevices?.includes(localDeviceId)) && !timersBeingStopped.has(id);
}

/** Changes a timer automatically, for example after its end. Never undoes what a user has done since. */
export function applyDerivedChange(id: number, change: Partial<Timer>): void {
  const timer = getTimerById(id)(getState());
  if (timer) dispatch(asDerivedChange(timerActions.updateTimer({ ...timer, ...change })));
}

/** Removes a device from a stopped timer's record after the timer was deleted from that device. */
export function recordDeletedTimer(localDeviceId: string, id: number): void {
  const { savedDevices = [], runningUntil } = getTimerById(id)(getState()) ?? {};
  if (runningUntil || !savedDevices.includes(localDeviceId)) return;
  applyDerivedChange(id, { savedDevices: savedDevices.filter((other) => other !== localDeviceId) });
}

export const timerCommands = {
  /**
   * Starts a timer on its devices within reach, and resolves to their ids. The list is empty if none is within reach.
   * If any device refuses the timer or doesn't answer, rejects with the first error.
   */
  async addTimerToDevice(timer: Timer): Promise<string[]> {
    const puts = putTimer(timer);
    const outcomes = await Promise.allSettled(puts.map(({ answer }) => answer));
    const failure = outcomes.find((outcome) => outcome.status === 'rejected');
    if (!failure) return puts.map(({ localDeviceId }) => localDeviceId);
    // If a timer didn't start on all devices, delete it from all. Devices that haven't answered may have it, too.
    for (const { localDeviceId } of puts)
      deleteTimer(timer.id, localDeviceId).catch(() => queueUserChange(localDeviceId, timer.id));
    throw failure.reason;
  },

  /** Deletes a timer from all devices that have it, even if they are no longer in its tasks. */
  async deleteTimerFromDevice({ id, savedDevices = [] }: Timer): Promise<void> {
    timersBeingStopped.add(id);
    const deletions = Promise.all(savedDevices.map((localDeviceId) => deleteTimer(id, localDeviceId)));
    await deletions.finally(() => timersBeingStopped.delete(id));
  },

  updateDeviceSlot,
};

/** Returns the operations that screens use for timers on devices. */
export const useTimerState = () => timerCommands;
