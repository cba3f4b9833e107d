import { getSettingsSync, settingsSyncActions } from '#/communication/cloud/sync/settingsSyncSlice';
import {
  getDeviceStateByMessageKey,
  useDeviceStateStore,
} from '#/communication/connections/deviceStateStore';
import { connectionTimes } from '#/communication/connectionTimes';
import { CommandRoutineAction, CommandType } from '#/communication/messages/commands';
import { homeTime } from '#/core/homeTime';
import { logS } from '#/core/logging/log';
import { dispatch, getState } from '#/core/store/storeAccess';
import { ageOf } from '#/core/time';
import type { DeviceRecord } from '#/devices/devicesSlice';
import type { Effect } from '#/devices/effects/effect';
import { getEffects } from '#/devices/effects/effectsSlice';
import type { Routine } from '#/devices/schedules/routinesSlice';
import type { ScheduleTask } from '#/devices/schedules/scheduleTask';
import { TIMEOUT } from '../CommandQueue';
import { sendCommand } from '../deviceOperations';
import { getRoutineClock, noteRoutineClock } from './routineClocks';
import { findTask, getRoutinePut } from './slotPuts';

/** How a device says that it is full, that it lacks a routine, and how all its refusals begin. */
export const Refusal = { FULL: 'No routine slots', UNKNOWN: 'No routine with id', ANY: 'No' } as const;

export const isRefusal = (error: unknown, beginning: string): boolean =>
  typeof error === 'string' && error.startsWith(beginning);

/**
 * Those that this phone may have told an older version after another one had told them the one that holds. Both times
 * may be off by a second.
 */
export const findToldSince = (id: number, changedAt: number): string[] =>
  Object.entries(getSettingsSync(getState()).told[id] ?? {}).flatMap(([localDeviceId, time]) =>
    homeTime(time) > changedAt || ageOf(time) < connectionTimes.settling ? localDeviceId : [],
  );

/** Sends a routine command. A device that went away meanwhile has not taken it. */
async function order(localDeviceId: string, payload: Record<string, string>): Promise<void> {
  const { id: slot } = payload;
  if (slot) dispatch(settingsSyncActions.noteTold({ slot, localDeviceId }));
  const answer = sendCommand(localDeviceId, CommandType.ROUTINE, payload);
  if (!answer) throw TIMEOUT;
  await answer;
}

/** The list itself arrives in the device's record. */
export const listSlots = (localDeviceId: string): Promise<void> =>
  order(localDeviceId, { action: CommandRoutineAction.LIST });

export const deleteSlot = (localDeviceId: string, id: number | string): Promise<void> =>
  order(localDeviceId, { action: CommandRoutineAction.DELETE, id: String(id) });

/** A device that has none is content as well. */
export async function clearSlot(
  localDeviceId: string,
  id: number,
  scope = 'DeviceStateProvider: routine update',
): Promise<void> {
  try {
    await deleteSlot(localDeviceId, id);
  } catch (error) {
    logS(scope, error);
    if (!isRefusal(error, Refusal.ANY)) throw error;
  }
}

/** Stores a routine on a device, if its task says anything to it. */
export async function putRoutine(
  routine: Routine,
  task: ScheduleTask,
  device: DeviceRecord,
  effects: readonly Effect[],
): Promise<void> {
  const clock = getRoutineClock(routine, device);
  const put = getRoutinePut({ ...routine, timeZone: clock.timeZone }, task, device, effects);
  if (!put) return;
  await order(device.localDeviceId, put);
  noteRoutineClock(device, routine.id, clock);
}

/** One that was removed is to end. */
function playsScene({ localDeviceId }: DeviceRecord): boolean {
  const scene = getDeviceStateByMessageKey(localDeviceId, 'active_scene')(useDeviceStateStore.getState());
  return getEffects(getState()).some(({ id }) => String(id) === String(scene));
}

/**
 * Has a device hold what it is to do for a routine, and no older version. That one goes first, unless the device plays
 * a scene: it may be the routine's, and would end with it.
 */
export async function replaceRoutine(
  routine: Routine,
  device: DeviceRecord,
  mayHoldIt = true,
): Promise<void> {
  const task = routine.isEnabled ? findTask(routine, device) : undefined;
  const put = async () => task && putRoutine(routine, task, device, getEffects(getState()));
  if (task && mayHoldIt && playsScene(device)) {
    try {
      return await put();
    } catch (error) {
      if (error === TIMEOUT) throw error;
      logS('DeviceStateProvider: routine update', error);
    }
  }
  // What is to go may be there although it is not listed: the order to store it may have been on its way.
  if (mayHoldIt || !task) await clearSlot(device.localDeviceId, routine.id);
  await put();
}
