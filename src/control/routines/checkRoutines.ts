import { CommandRoutineAction, CommandType } from '#/communication/clients/commands';
import type { CloudApi } from '#/communication/cloud/api/createCloudApi';
import { idsKeptAside } from '#/communication/cloud/sync/settingsRecords';
import { isConnected } from '#/communication/connections/findLink';
import { warnS } from '#/core/logging/log';
import { logger } from '#/core/logging/logger';
import { getState } from '#/core/store/storeAccess';
import { type DeviceRecord, getAllDevices } from '#/devices/devicesSlice';
import { getEffects } from '#/devices/effects/effectsSlice';
import { getRoutines } from '#/devices/schedules/routinesSlice';
import { getTimers } from '#/devices/schedules/timersSlice';
import { deleteSlot, listSlots, putRoutine } from './slotCommands';
import { findTask, knowsTasksFor } from './slotPuts';

const TAG = 'AppLaunchManager';

/** A device's mark of an empty slot, and the slot of effects. */
const NO_ROUTINES: readonly number[] = [-1, 0];

/**
 * Compares what the devices hold with the store, once after the start. Completes with the devices'
 * lists; bringing them in step goes on behind it.
 */
export async function checkRoutines(sendBatchCommand: CloudApi['sendBatchCommand']): Promise<void> {
  try {
    const devices = getAllDevices(getState());
    const askForList = { type: CommandType.ROUTINE, action: CommandRoutineAction.LIST };
    const batch = devices
      .filter(({ localDeviceId }) => isConnected(localDeviceId))
      .flatMap(({ cloudDeviceId }) => (cloudDeviceId ? { id: cloudDeviceId, firstCommand: askForList } : []));
    if (batch.length === 0) return;
    const answer = await sendBatchCommand(batch);
    for (const { deviceId, routines } of answer?.firstCommandResponse ?? []) {
      const device = devices.find(({ cloudDeviceId }) => cloudDeviceId === deviceId);
      if (device && routines) void bringInStep(device, new Set(routines.map(({ id }) => id)));
    }
  } catch (error) {
    warnS(TAG, 'checkRoutines', error);
  }
}

/** Queued routines are left alone: the queue brings them. */
async function bringInStep(device: DeviceRecord, held: ReadonlySet<number>): Promise<void> {
  const { localDeviceId, routinesRequireUpdate: queue = [] } = device;
  const state = getState();
  const enabled = getRoutines(state).filter(({ isEnabled }) => isEnabled);
  const routines = enabled.flatMap((routine) => {
    const task = findTask(routine, device);
    return task ? { id: routine.id, routine, task } : [];
  });
  const runningTimers = getTimers(state).filter(
    ({ runningUntil, savedDevices }) => runningUntil && savedDevices?.includes(localDeviceId),
  );
  const kept = [...(knowsTasksFor(device) ? routines : enabled), ...runningTimers];
  const unreadable = [...idsKeptAside('routines'), ...idsKeptAside('timers')].map(Number);
  const wanted = new Set([...NO_ROUTINES, ...queue, ...unreadable, ...kept.map(({ id }) => id)]);

  // First, so that a full device has room.
  const deletions = [...held].filter((id) => !wanted.has(id)).map((id) => deleteSlot(localDeviceId, id));
  const puts = routines
    .filter(({ id }) => !held.has(id) && !queue.includes(id))
    .map(({ routine, task }) => putRoutine(routine, task, device, getEffects(state)));
  if (puts.length + deletions.length === 0) return;
  for (const outcome of await Promise.allSettled([...deletions, ...puts, listSlots(localDeviceId)])) {
    if (outcome.status === 'rejected') logger.log(TAG, 'checkRoutines', outcome.reason);
  }
}
