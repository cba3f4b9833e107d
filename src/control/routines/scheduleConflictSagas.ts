import { call, takeEvery } from 'redux-saga/effects';
import { homeSync } from '#/communication/cloud/sync/sharedLists';
import {
  scheduleChangedSignal,
  scheduleMovedSignal,
  scheduleOverruledSignal,
} from '#/communication/cloud/sync/syncSignals';
import { untilConnected } from '#/communication/connections/untilConnected';
import { cloudTime } from '#/core/cloudTime';
import { isDeepEqual } from '#/core/isDeepEqual';
import { warnS } from '#/core/logging/log';
import { getState, subscribeToStore } from '#/core/store/storeAccess';
import { getRoutineById, getSchedule, type Routine } from '#/devices/schedules/routinesSlice';
import { getTimerById, type Timer } from '#/devices/schedules/timersSlice';
import { findDevicesWrittenSince } from './slotCommands';
import { queueCheck } from './slotQueue';
import { applyDerivedChange, isSlotUsed, isTimerOn, timerCommands } from './timerCommands';

/** Updates the devices after two phones' schedules were merged, because each phone may have sent its own version. */
export function* scheduleConflictSagas() {
  yield takeEvery(scheduleOverruledSignal, function* ({ payload }) {
    if (payload.kind === 'routines') queueOverruled(payload.id, payload.overruled);
    else yield call(settleTimer, payload.id, payload.overruled);
  });
  yield takeEvery(scheduleChangedSignal, ({ payload: { kind, id, changedAt } }) => {
    for (const localDeviceId of findDevicesWrittenSince(id, changedAt))
      if (kind === 'routines') queueCheck(localDeviceId, id);
      else void restoreTimer(id, localDeviceId);
  });
  yield takeEvery(scheduleMovedSignal, function* ({ payload: { kind, from, to } }) {
    if (kind === 'routines') queueMoved(from, to);
    else yield call(moveTimer, from, to);
  });
}

const devicesOf = (routine: Pick<Routine, 'tasks'> | undefined): string[] =>
  routine?.tasks.flatMap(({ devices }) => devices) ?? [];

/** Returns the part of a routine that devices store. */
const getStoredPart = (routine: Routine | undefined) =>
  routine?.isEnabled ? getSchedule(routine) : undefined;

function queueOverruled(id: number, overruled: Routine | undefined): void {
  const now = getRoutineById(id)(getState());
  if (isDeepEqual(getStoredPart(now), getStoredPart(overruled))) return;
  for (const localDeviceId of new Set([...devicesOf(overruled), ...devicesOf(now)]))
    queueCheck(localDeviceId, id);
}

/**
 * Queues the old and the new slot of a routine whose number has changed. The old slot now belongs to another routine,
 * but may still contain this one.
 */
function queueMoved(from: number, to: number): void {
  for (const localDeviceId of new Set(devicesOf(getRoutineById(to)(getState()))))
    for (const id of [from, to]) queueCheck(localDeviceId, id);
}

/** Starts a timer again for the time that is left, on all its devices or only on those that `isTarget` selects. */
function resume(timer: Timer, isTarget: (localDeviceId: string) => boolean = () => true): Promise<string[]> {
  const seconds = Math.max(1, Math.round(((timer.runningUntil ?? 0) - cloudTime()) / 1000));
  const tasks = timer.tasks.map((task) => ({ ...task, devices: task.devices.filter(isTarget) }));
  return timerCommands.addTimerToDevice({ ...timer, tasks, duration: 1000 * seconds });
}

/**
 * Deletes a stopped timer from its devices. If the timer is still running, restores it on devices from which another
 * phone has deleted it.
 */
async function settleTimer(id: number, overruled: Timer | undefined): Promise<void> {
  // The timer may have been started again in the meantime.
  await homeSync.untilRead();
  const timer = getTimerById(id)(getState());
  if (!timer?.runningUntil) {
    for (const localDeviceId of overruled?.savedDevices ?? []) queueCheck(localDeviceId, id);
    return;
  }
  if (overruled?.runningUntil === timer.runningUntil) return;
  for (const localDeviceId of timer.savedDevices ?? []) void restoreTimer(id, localDeviceId);
}

/** Restores a running timer on a device that has lost it. If the device is out of reach, waits until it is back. */
async function restoreTimer(id: number, localDeviceId: string): Promise<void> {
  await untilConnected(localDeviceId);
  if ((await isSlotUsed(localDeviceId, id)) !== false) return;
  // Read the timer only after the device has answered. The device may lack it because the user is just stopping it.
  const timer = getTimerById(id)(getState());
  if (!timer?.runningUntil || timer.runningUntil <= cloudTime() || !isTimerOn(localDeviceId, id)) return;
  try {
    await resume(timer, (other) => other === localDeviceId);
    checkAfterStop(timer, localDeviceId);
  } catch (error) {
    warnS('restoreTimer', error);
    recordLostTimer(id, localDeviceId);
  }
}

/**
 * Deletes a restored timer from the device again if the user was just stopping it. Stopping deletes the timer from the
 * devices, but the store changes only when all of them have answered. Until then, the timer may be restored.
 */
function checkAfterStop({ id, runningUntil = 0 }: Timer, localDeviceId: string): void {
  const check = () => {
    if (getTimerById(id)(getState())?.savedDevices?.includes(localDeviceId)) return;
    unsubscribe();
    // If the time is up, the timer has ended normally.
    if (runningUntil > cloudTime()) queueCheck(localDeviceId, id);
  };
  const unsubscribe = subscribeToStore(check);
  check();
}

/** Records that a device has lost a timer. A timer that no device has any more counts as stopped. */
function recordLostTimer(id: number, localDeviceId: string): void {
  const { savedDevices = [] } = getTimerById(id)(getState()) ?? {};
  const others = savedDevices.filter((other) => other !== localDeviceId);
  applyDerivedChange(id, { savedDevices: others, ...(others.length === 0 && { runningUntil: 0 }) });
}

/**
 * Moves a running timer to a new number, because the old one belongs to another phone's timer. On devices that both
 * timers use, either timer may have replaced the other.
 */
async function moveTimer(from: number, to: number): Promise<void> {
  const holders = getTimerById(to)(getState())?.savedDevices ?? [];
  await homeSync.untilRead();
  const moved = getTimerById(to)(getState());
  if (!moved?.runningUntil) {
    // The timer was stopped in the meantime, but only in its new slot. Devices may still have it in the old one.
    for (const localDeviceId of holders) queueCheck(localDeviceId, from);
    return;
  }
  const { savedDevices = [] } = moved;
  const other = getTimerById(from)(getState());
  try {
    await timerCommands.deleteTimerFromDevice({ ...moved, id: from });
    if (other?.runningUntil) await resume(other, (id) => savedDevices.includes(id));
    applyDerivedChange(to, { savedDevices: await resume(moved) });
  } catch (error) {
    warnS('moveTimer', error);
    // The timer couldn't be started again, so it is shown as stopped.
    applyDerivedChange(to, { runningUntil: 0, savedDevices: [] });
  }
}
