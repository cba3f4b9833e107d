import { homeExchange } from '#/communication/cloud/sync/sharedLists';
import { isConnected } from '#/communication/connections/findLink';
import { TIMEOUT } from '#/control/CommandQueue';
import { fetchState } from '#/control/deviceOperations';
import { checkSlot } from '#/control/routines/slotQueue';
import { concludeTimer, timerState } from '#/control/routines/timerState';
import { homeTime } from '#/core/homeTime';
import { dispatch, getState } from '#/core/store/storeAccess';
import { getTimerById, type Timer, timerActions } from '#/devices/schedules/timersSlice';

/** How long after its end the devices have done what the timer says. */
const SETTLING_MS = 2000;

const read = (id: number) => getTimerById(id)(getState());
const isAway = (localDeviceId: string) => !isConnected(localDeviceId);

/** Changes what the store holds at this moment; the timer may have been edited or removed meanwhile. */
function update(id: number, change: Partial<Timer>): void {
  const timer = read(id);
  if (timer) dispatch(timerActions.updateTimer({ ...timer, ...change }));
}

/** Fails if a device refuses it or none can be reached; then none runs it. */
export async function startTimer(timer: Timer): Promise<void> {
  const savedDevices = await timerState.addTimerToDevice(timer);
  if (savedDevices.length === 0) throw TIMEOUT;
  const started = { ...timer, savedDevices };
  if (!read(timer.id)) return timerState.deleteTimerFromDevice(started);
  const runningUntil = homeTime() + timer.duration;
  update(timer.id, { runningUntil, savedDevices });
  timerState.updateDeviceSlot(started, 'put');
}

/** Devices out of reach stay noted: they still hold it. */
export async function stopTimer(timer: Timer): Promise<void> {
  const savedDevices = timer.savedDevices?.filter(isAway) ?? [];
  await timerState.deleteTimerFromDevice(timer);
  update(timer.id, { runningUntil: 0, savedDevices });
  timerState.updateDeviceSlot(timer, 'delete');
}

/**
 * Notes that a countdown has run out, once the cloud has been heard: somebody may have started it anew, and this phone
 * may only now learn what time it is.
 */
export async function endTimer(id: number, runningUntil: number): Promise<void> {
  await homeExchange.untilRead();
  if (read(id)?.runningUntil === runningUntil && runningUntil <= homeTime()) clearEnded(id);
}

function clearEnded(id: number): void {
  const ended = read(id)!;
  concludeTimer(id, { runningUntil: 0 });
  setTimeout(() => {
    for (const localDeviceId of new Set(ended.tasks.flatMap(({ devices }) => devices)))
      fetchState(localDeviceId, true);
    const timer = read(id);
    // Started again meanwhile, its devices hold it anew.
    if (timer && !timer.runningUntil) {
      const savedDevices = timer.savedDevices?.filter(isAway) ?? [];
      concludeTimer(id, { savedDevices });
      // One that had no power may begin to count anew.
      for (const localDeviceId of savedDevices) checkSlot(localDeviceId, id);
    }
    timerState.updateDeviceSlot(ended, 'delete');
  }, SETTLING_MS);
}
