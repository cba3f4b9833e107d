import { getSettingsSync, settingsSyncActions } from '#/communication/cloud/sync/settingsSyncSlice';
import {
  getDeviceStateByMessageKey,
  useDeviceStateStore,
} from '#/communication/connections/deviceStateStore';
import { connectionTimeouts } from '#/communication/connectionTimeouts';
import { CommandRoutineAction, CommandType } from '#/communication/messages/commands';
import { cloudTime } from '#/core/cloudTime';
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
import { getClockLag } from './getClockLag';
import { findTask, getRoutinePut } from './slotPuts';

/** The beginnings of a device's error texts, for a full device, for a missing routine, and for any refusal. */
export const Refusal = { FULL: 'No routine slots', UNKNOWN: 'No routine with id', ANY: 'No' } as const;

export const isRefusal = (error: unknown, beginning: string): boolean =>
  typeof error === 'string' && error.startsWith(beginning);

/**
 * Returns the devices on which this phone may have overwritten another phone's change to a routine or timer. Very
 * recent writes are always included, because the two phones' times may differ by a second.
 */
export const findDevicesWrittenSince = (id: number, changedAt: number): string[] =>
  Object.entries(getSettingsSync(getState()).told[id] ?? {}).flatMap(([localDeviceId, time]) =>
    cloudTime(time) > changedAt || ageOf(time) < connectionTimeouts.settling ? localDeviceId : [],
  );

/** Sends a routine command. Rejects if the device has gone out of reach. */
async function sendRoutineCommand(localDeviceId: string, payload: Record<string, string>): Promise<void> {
  const { id: slot } = payload;
  if (slot) dispatch(settingsSyncActions.noteSlotWritten({ slot, localDeviceId }));
  const answer = sendCommand(localDeviceId, CommandType.ROUTINE, payload);
  if (!answer) throw TIMEOUT;
  await answer;
}

/** Requests a device's list of slots, which is then stored in the device's record. */
export const listSlots = (localDeviceId: string): Promise<void> =>
  sendRoutineCommand(localDeviceId, { action: CommandRoutineAction.LIST });

export const deleteSlot = (localDeviceId: string, id: number | string): Promise<void> =>
  sendRoutineCommand(localDeviceId, { action: CommandRoutineAction.DELETE, id: String(id) });

/** Deletes a routine from a device. Also resolves if the device doesn't have the routine. */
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

/** Stores a routine on a device if the task applies to that device. */
export async function putRoutine(
  routine: Routine,
  task: ScheduleTask,
  device: DeviceRecord,
  effects: readonly Effect[],
): Promise<void> {
  const put = getRoutinePut({ ...routine, clockLag: getClockLag(device) }, task, device, effects);
  if (put) await sendRoutineCommand(device.localDeviceId, put);
}

/**
 * Whether deleting the old version of a routine could interrupt the device. The device may be playing a scene, or be an
 * air purifier that will switch itself off after its run. A deleted scene may be interrupted, because it should end.
 */
function mayBeInterrupted({ localDeviceId }: DeviceRecord, { airPuvraTask }: ScheduleTask): boolean {
  const scene = Number(
    getDeviceStateByMessageKey(localDeviceId, 'active_scene')(useDeviceStateStore.getState()),
  );
  if (!scene) return !!airPuvraTask?.powerOffOption;
  return getEffects(getState()).some(({ id }) => id === scene);
}

/**
 * Replaces a routine on a device, or deletes it if it is disabled or has no task for the device. The old version is
 * deleted first. If that could interrupt the device, the new version overwrites the old one instead.
 */
export async function replaceRoutine(
  routine: Routine,
  device: DeviceRecord,
  mayHaveOldVersion = true,
): Promise<void> {
  const task = routine.isEnabled ? findTask(routine, device) : undefined;
  const put = async () => task && putRoutine(routine, task, device, getEffects(getState()));
  if (task && mayHaveOldVersion && mayBeInterrupted(device, task)) {
    try {
      return await put();
    } catch (error) {
      if (error === TIMEOUT) throw error;
      logS('DeviceStateProvider: routine update', error);
    }
  }
  // Without a task for the device, the routine is deleted even if the slot list lacks it, because it may have been
  // stored after the list was requested.
  if (mayHaveOldVersion || !task) await clearSlot(device.localDeviceId, routine.id);
  await put();
}
