import { isConnected } from '#/communication/connections/findLink';
import { TIMEOUT } from '#/control/CommandQueue';
import { fetchState } from '#/control/deviceOperations';
import { queueSlot } from '#/control/routines/slotQueue';
import { timerState } from '#/control/routines/timerState';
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

/** The ends of the countdowns that were started here, by timer. Other phones wrote theirs by clocks of their own. */
const ownEnds = new Map<number, number>();

/** No two clocks are further apart. */
const MOST_AHEAD_MS = 86_400_000;

const isByOwnClock = (id: number, runningUntil: number): boolean =>
  ownEnds.get(id) === runningUntil || Date.now() - runningUntil > MOST_AHEAD_MS;

/** Between two questions to the devices whether a timer still counts. */
const ASKING_MS = 2000;
const asked = new Set<number>();

/** Whether the devices have just said so. */
async function hasRunOut(id: number): Promise<boolean> {
  const timer = read(id);
  if (!timer || asked.has(id)) return false;
  asked.add(id);
  setTimeout(() => asked.delete(id), ASKING_MS);
  return !(await timerState.isCounting(timer));
}

/** Fails if a device refuses it or none can be reached; then none runs it. */
export async function startTimer(timer: Timer): Promise<void> {
  const savedDevices = await timerState.addTimerToDevice(timer);
  if (savedDevices.length === 0) throw TIMEOUT;
  const started = { ...timer, savedDevices };
  if (!read(timer.id)) return timerState.deleteTimerFromDevice(started);
  const runningUntil = Date.now() + timer.duration;
  ownEnds.set(timer.id, runningUntil);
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

/** Notes that a countdown has run out, once for each. One of another phone may only seem so. */
export async function endTimer(id: number, runningUntil: number): Promise<void> {
  if (!isByOwnClock(id, runningUntil) && !(await hasRunOut(id))) return;
  const ended = read(id);
  if (ended?.runningUntil !== runningUntil) return;
  update(id, { runningUntil: 0 });
  setTimeout(() => {
    for (const localDeviceId of new Set(ended.tasks.flatMap(({ devices }) => devices)))
      fetchState(localDeviceId, true);
    const timer = read(id);
    // Started again meanwhile, its devices hold it anew.
    if (timer && !timer.runningUntil) {
      const savedDevices = timer.savedDevices?.filter(isAway) ?? [];
      update(id, { savedDevices });
      // One that had no power may begin to count anew.
      for (const localDeviceId of savedDevices) queueSlot(localDeviceId, id);
    }
    timerState.updateDeviceSlot(ended, 'delete');
  }, SETTLING_MS);
}
