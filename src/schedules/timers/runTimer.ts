import { homeSync } from '#/communication/cloud/sync/sharedLists';
import { isConnected } from '#/communication/connections/findLink';
import { TIMEOUT } from '#/control/CommandQueue';
import { fetchState } from '#/control/deviceOperations';
import { queueCheck } from '#/control/routines/slotQueue';
import { applyDerivedChange, timerCommands } from '#/control/routines/timerCommands';
import { cloudTime } from '#/core/cloudTime';
import { dispatch, getState } from '#/core/store/storeAccess';
import { getTimerById, type Timer, timerActions } from '#/devices/schedules/timersSlice';

/** How long devices get to carry out an ended timer's tasks before their state is requested. */
const SETTLING_MS = 2000;

const readTimer = (id: number) => getTimerById(id)(getState());
const isDisconnected = (localDeviceId: string) => !isConnected(localDeviceId);

/**
 * Changes only the given fields of the stored timer, since the caller's copy may be outdated. Does nothing if the timer
 * has been removed.
 */
function changeTimer(id: number, change: Partial<Timer>): void {
  const timer = readTimer(id);
  if (timer) dispatch(timerActions.updateTimer({ ...timer, ...change }));
}

/**
 * Starts a timer on its devices. Rejects if a device refuses the timer, or if all are out of reach. In both cases, no
 * device runs the timer.
 */
export async function startTimer(timer: Timer): Promise<void> {
  const savedDevices = await timerCommands.addTimerToDevice(timer);
  if (savedDevices.length === 0) throw TIMEOUT;
  const started = { ...timer, savedDevices };
  if (!readTimer(timer.id)) return timerCommands.deleteTimerFromDevice(started);
  const runningUntil = cloudTime() + timer.duration;
  changeTimer(timer.id, { runningUntil, savedDevices });
  timerCommands.updateDeviceSlot(started, 'put');
}

/** Stops a timer. Devices that are out of reach stay in `savedDevices`, because they still have the timer. */
export async function stopTimer(timer: Timer): Promise<void> {
  const savedDevices = timer.savedDevices?.filter(isDisconnected) ?? [];
  await timerCommands.deleteTimerFromDevice(timer);
  changeTimer(timer.id, { runningUntil: 0, savedDevices });
  timerCommands.updateDeviceSlot(timer, 'delete');
}

/**
 * Marks a timer as ended, after reading its latest state from the cloud. Does nothing if another phone has started the
 * timer again, or if the response shows that this phone's clock is fast.
 */
export async function endTimer(id: number, runningUntil: number): Promise<void> {
  await homeSync.untilRead();
  if (readTimer(id)?.runningUntil === runningUntil && runningUntil <= cloudTime()) finishTimer(id);
}

function finishTimer(id: number): void {
  const ended = readTimer(id)!;
  applyDerivedChange(id, { runningUntil: 0 });
  setTimeout(() => {
    for (const localDeviceId of new Set(ended.tasks.flatMap(({ devices }) => devices)))
      fetchState(localDeviceId, true);
    const timer = readTimer(id);
    // If the timer was started again in the meantime, `savedDevices` already belongs to the new countdown.
    if (timer && !timer.runningUntil) {
      const savedDevices = timer.savedDevices?.filter(isDisconnected) ?? [];
      applyDerivedChange(id, { savedDevices });
      // If a device has lost power, it may restart the countdown later, so its slot has to be checked.
      for (const localDeviceId of savedDevices) queueCheck(localDeviceId, id);
    }
    timerCommands.updateDeviceSlot(ended, 'delete');
  }, SETTLING_MS);
}
