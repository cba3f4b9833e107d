import { homeExchange } from '#/communication/cloud/sync/sharedLists';
import { isConnected } from '#/communication/connections/findLink';
import { TIMEOUT } from '#/control/CommandQueue';
import { fetchState } from '#/control/deviceOperations';
import { checkSlot } from '#/control/routines/slotQueue';
import { concludeTimer, timerState } from '#/control/routines/timerState';
import { dispatch, getState } from '#/core/store/storeAccess';
import { sleep } from '#/core/time';
import { isOwnCountdown, noteCountdown } from '#/devices/schedules/countdownsSlice';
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

/** No two clocks are further apart. */
const MOST_AHEAD_MS = 86_400_000;

/** A clock that is wrong is mostly wrong by hours. Less may be left of a timer that was made shorter while it counts. */
const WRONG_BY_MS = 3_600_000;

/** Whether the end was written by a wrong clock, or this phone's own is wrong. */
export const hasWrongEnd = ({ duration, runningUntil = 0 }: Timer): boolean =>
  runningUntil - Date.now() > duration + WRONG_BY_MS;

/** Between two questions to the devices whether a timer still counts. */
const ASKING_MS = 2000;

/** Countdowns whose end is being looked into. */
const ending = new Set<string>();

/** By the clock of the phone that started it, or by the word of its devices. */
async function hasRunOut(timer: Timer, runningUntil: number): Promise<boolean> {
  const isOwn = isOwnCountdown(timer)(getState()) && !hasWrongEnd(timer);
  if (isOwn || Date.now() - runningUntil > MOST_AHEAD_MS) return true;
  const isCounting = await timerState.isCounting(timer);
  if (isCounting) await sleep(ASKING_MS);
  return !isCounting;
}

/** Fails if a device refuses it or none can be reached; then none runs it. */
export async function startTimer(timer: Timer): Promise<void> {
  const savedDevices = await timerState.addTimerToDevice(timer);
  if (savedDevices.length === 0) throw TIMEOUT;
  const started = { ...timer, savedDevices };
  if (!read(timer.id)) return timerState.deleteTimerFromDevice(started);
  const runningUntil = Date.now() + timer.duration;
  dispatch(noteCountdown({ id: timer.id, runningUntil, isOver: false }));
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
 * Notes that a countdown has run out. The screen shows it at once, while the timer itself waits for the cloud:
 * somebody may have started it anew.
 */
export async function endTimer(id: number, runningUntil: number): Promise<void> {
  const key = `${id}/${runningUntil}`;
  const isStored = () => read(id)?.runningUntil === runningUntil;
  if (!isStored() || ending.has(key)) return;
  ending.add(key);
  try {
    if (!(await hasRunOut(read(id)!, runningUntil)) || !isStored()) return;
    dispatch(noteCountdown({ id, runningUntil, isOver: true }));
    await homeExchange.untilRead();
    if (isStored()) clearEnded(id);
  } finally {
    ending.delete(key);
  }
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
