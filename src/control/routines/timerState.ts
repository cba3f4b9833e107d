import { asConclusion } from '#/communication/cloud/sync/syncSignals';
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
import { dequeueSlot, queueSlot } from './slotQueue';

/** Puts the timer on each device that one of its tasks has words for; nothing for those out of reach. */
const putTimer = (timer: Timer): { localDeviceId: string; answer: Promise<true> }[] => {
  const state = getState();
  return timer.tasks.flatMap((task) =>
    task.devices.flatMap((localDeviceId) => {
      const put = getTimerPut(timer, task, getDeviceById(localDeviceId)(state), getEffects(state));
      // An earlier run with this number no longer has to go: the new one takes its place.
      if (put && isConnected(localDeviceId)) dequeueSlot(localDeviceId, timer.id, 'timerPut');
      const answer = put && sendCommand(localDeviceId, CommandType.ROUTINE, put);
      return answer ? { localDeviceId, answer } : [];
    }),
  );
};

/**
 * A device that no longer has it, because the time was up, will do as well. One that is away loses it
 * when it is back.
 */
async function deleteTimer(id: number, localDeviceId: string): Promise<void> {
  const command = { action: CommandRoutineAction.DELETE, id: String(id) };
  const answer = sendCommand(localDeviceId, CommandType.ROUTINE, command);
  if (!answer) return queueSlot(localDeviceId, id);
  try {
    await answer;
  } catch (error) {
    if (!isRefusal(error, Refusal.UNKNOWN)) throw error;
  }
}

/** Nothing for a device that does not answer. */
export async function holdsSlot(localDeviceId: string, id: number): Promise<boolean | undefined> {
  try {
    await listSlots(localDeviceId);
  } catch {
    return undefined;
  }
  const { routineInfoList = [] } = getDeviceById(localDeviceId)(getState()) ?? {};
  return routineInfoList.some((slot) => slot.id === id);
}

/** Those that are just being stopped here. The store hears of it once all devices have answered. */
const leaving = new Set<number>();

/** Whether a running timer needs its slot on the device. */
export function isTimerOn(localDeviceId: string, id: number): boolean {
  const { runningUntil, savedDevices } = getTimerById(id)(getState()) ?? {};
  return Boolean(runningUntil && savedDevices?.includes(localDeviceId)) && !leaving.has(id);
}

/** What the app concludes of a timer undoes no order that a user has given since. */
export function concludeTimer(id: number, change: Partial<Timer>): void {
  const timer = getTimerById(id)(getState());
  if (timer) dispatch(asConclusion(timerActions.updateTimer({ ...timer, ...change })));
}

/** The device no longer holds the stopped timer. */
export function noteTimerGone(localDeviceId: string, id: number): void {
  const { savedDevices = [], runningUntil } = getTimerById(id)(getState()) ?? {};
  if (runningUntil || !savedDevices.includes(localDeviceId)) return;
  concludeTimer(id, { savedDevices: savedDevices.filter((other) => other !== localDeviceId) });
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
    for (const { localDeviceId } of puts)
      deleteTimer(timer.id, localDeviceId).catch(() => queueSlot(localDeviceId, timer.id));
    throw failure.reason;
  },

  /** From all that hold it, even those that are no longer in its tasks. */
  async deleteTimerFromDevice({ id, savedDevices = [] }: Timer): Promise<void> {
    leaving.add(id);
    const gone = Promise.all(savedDevices.map((localDeviceId) => deleteTimer(id, localDeviceId)));
    await gone.finally(() => leaving.delete(id));
  },

  updateDeviceSlot,
};

/** What screens do with the timers on the devices. */
export const useTimerState = () => timerState;
