import { call, takeEvery } from 'redux-saga/effects';
import { homeExchange } from '#/communication/cloud/sync/sharedLists';
import {
  scheduleChangedSignal,
  scheduleMovedSignal,
  scheduleOverruledSignal,
} from '#/communication/cloud/sync/syncSignals';
import { untilConnected } from '#/communication/connections/untilConnected';
import { homeTime } from '#/core/homeTime';
import { warnS } from '#/core/logging/log';
import { sameData } from '#/core/sameData';
import { getState, subscribeToStore } from '#/core/store/storeAccess';
import { getRoutineById, getSchedule, type Routine } from '#/devices/schedules/routinesSlice';
import { getTimerById, type Timer } from '#/devices/schedules/timersSlice';
import { findToldSince } from './slotCommands';
import { checkSlot } from './slotQueue';
import { concludeTimer, holdsSlot, isTimerOn, timerState } from './timerState';

/**
 * Brings to the devices what holds of schedules that two phones have changed: each has told them its own
 * version, under its own number.
 */
export function* movedSchedulesSagas() {
  yield takeEvery(scheduleOverruledSignal, function* ({ payload }) {
    if (payload.kind === 'routines') queueOverruled(payload.id, payload.overruled);
    else yield call(settleTimer, payload.id, payload.overruled);
  });
  yield takeEvery(scheduleChangedSignal, ({ payload: { kind, id, changedAt } }) => {
    for (const localDeviceId of findToldSince(id, changedAt))
      if (kind === 'routines') checkSlot(localDeviceId, id);
      else void letRunOn(id, localDeviceId);
  });
  yield takeEvery(scheduleMovedSignal, function* ({ payload: { kind, from, to } }) {
    if (kind === 'routines') queueMoved(from, to);
    else yield call(moveTimer, from, to);
  });
}

const devicesOf = (routine: Pick<Routine, 'tasks'> | undefined): string[] =>
  routine?.tasks.flatMap(({ devices }) => devices) ?? [];

/** What the devices know of a routine. */
const onDevices = (routine: Routine | undefined) => (routine?.isEnabled ? getSchedule(routine) : undefined);

function queueOverruled(id: number, overruled: Routine | undefined): void {
  const now = getRoutineById(id)(getState());
  if (sameData(onDevices(now), onDevices(overruled))) return;
  for (const localDeviceId of new Set([...devicesOf(overruled), ...devicesOf(now)]))
    checkSlot(localDeviceId, id);
}

/** Its devices may have it under its old number still, in place of the routine that has got that. */
function queueMoved(from: number, to: number): void {
  for (const localDeviceId of new Set(devicesOf(getRoutineById(to)(getState()))))
    for (const id of [from, to]) checkSlot(localDeviceId, id);
}

/** With the time that is left, on some of its devices or all of them. */
function resume(timer: Timer, isMeant: (localDeviceId: string) => boolean = () => true): Promise<string[]> {
  const seconds = Math.max(1, Math.round(((timer.runningUntil ?? 0) - homeTime()) / 1000));
  const tasks = timer.tasks.map((task) => ({ ...task, devices: task.devices.filter(isMeant) }));
  return timerState.addTimerToDevice({ ...timer, tasks, duration: 1000 * seconds });
}

/** Stops it where it no longer runs, and lets it run on where another phone has taken it off. */
async function settleTimer(id: number, overruled: Timer | undefined): Promise<void> {
  // Somebody may have started it again.
  await homeExchange.untilRead();
  const timer = getTimerById(id)(getState());
  if (!timer?.runningUntil) {
    for (const localDeviceId of overruled?.savedDevices ?? []) checkSlot(localDeviceId, id);
    return;
  }
  if (overruled?.runningUntil === timer.runningUntil) return;
  for (const localDeviceId of timer.savedDevices ?? []) void letRunOn(id, localDeviceId);
}

/** On a device that has lost it. After a start of the app that may be known only later, once the device is reached. */
async function letRunOn(id: number, localDeviceId: string): Promise<void> {
  await untilConnected(localDeviceId);
  if ((await holdsSlot(localDeviceId, id)) !== false) return;
  // Not before: the device may lack it because its user is stopping it.
  const timer = getTimerById(id)(getState());
  if (!timer?.runningUntil || timer.runningUntil <= homeTime() || !isTimerOn(localDeviceId, id)) return;
  try {
    await resume(timer, (other) => other === localDeviceId);
    checkOnceStopped(timer, localDeviceId);
  } catch (error) {
    warnS('letRunOn', error);
    noteLost(id, localDeviceId);
  }
}

/**
 * Whoever stops a timer takes it off its devices, and says so only when all have answered. What was put back there
 * meanwhile has to go.
 */
function checkOnceStopped({ id, runningUntil = 0 }: Timer, localDeviceId: string): void {
  const look = () => {
    if (getTimerById(id)(getState())?.savedDevices?.includes(localDeviceId)) return;
    unsubscribe();
    // Else it has run out.
    if (runningUntil > homeTime()) checkSlot(localDeviceId, id);
  };
  const unsubscribe = subscribeToStore(look);
  look();
}

/** A timer that no device holds any more does not run. */
function noteLost(id: number, localDeviceId: string): void {
  const { savedDevices = [] } = getTimerById(id)(getState()) ?? {};
  const others = savedDevices.filter((other) => other !== localDeviceId);
  concludeTimer(id, { savedDevices: others, ...(others.length === 0 && { runningUntil: 0 }) });
}

/** Another phone's timer has got the number. On devices that both name, either may have replaced the other. */
async function moveTimer(from: number, to: number): Promise<void> {
  const holders = getTimerById(to)(getState())?.savedDevices ?? [];
  await homeExchange.untilRead();
  const moved = getTimerById(to)(getState());
  if (!moved?.runningUntil) {
    // Stopped meanwhile, it was taken off by its new number alone.
    for (const localDeviceId of holders) checkSlot(localDeviceId, from);
    return;
  }
  const { savedDevices = [] } = moved;
  const other = getTimerById(from)(getState());
  try {
    await timerState.deleteTimerFromDevice({ ...moved, id: from });
    if (other?.runningUntil) await resume(other, (id) => savedDevices.includes(id));
    concludeTimer(to, { savedDevices: await resume(moved) });
  } catch (error) {
    warnS('moveTimer', error);
    // It runs nowhere any more, and says so.
    concludeTimer(to, { runningUntil: 0, savedDevices: [] });
  }
}
