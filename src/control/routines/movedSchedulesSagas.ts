import { call, takeEvery } from 'redux-saga/effects';
import {
  routineOverruledSignal,
  scheduleMovedSignal,
  timerOverruledSignal,
} from '#/communication/cloud/sync/syncSignals';
import { warnS } from '#/core/logging/log';
import { sameData } from '#/core/sameData';
import { dispatch, getState } from '#/core/store/storeAccess';
import { getRoutineById, type Routine } from '#/devices/schedules/routinesSlice';
import { getTimerById, type Timer, timerActions } from '#/devices/schedules/timersSlice';
import { queueSlot } from './slotQueue';
import { timerState } from './timerState';

/**
 * Brings to the devices what other phones have decided about the schedules of this one: it has told
 * them its own version, under its own number.
 */
export function* movedSchedulesSagas() {
  yield takeEvery(routineOverruledSignal, ({ payload }) => queueOverruled(payload));
  yield takeEvery(timerOverruledSignal, ({ payload: { id, savedDevices = [] } }) => {
    for (const localDeviceId of savedDevices) queueSlot(localDeviceId, id);
  });
  yield takeEvery(scheduleMovedSignal, function* ({ payload: { kind, from, to } }) {
    if (kind === 'routines') queueMoved(to);
    else yield call(moveTimer, from, to);
  });
}

const devicesOf = ({ tasks }: Pick<Routine, 'tasks'>): string[] => tasks.flatMap(({ devices }) => devices);

/** What the devices know of a routine. */
const onDevices = ({ isEnabled, dayOfWeek, hour, minute, tasks }: Routine) =>
  isEnabled && { dayOfWeek, hour, minute, tasks };

function queueOverruled(before: Routine): void {
  const now = getRoutineById(before.id)(getState());
  if (now && sameData(onDevices(now), onDevices(before))) return;
  for (const localDeviceId of new Set([...devicesOf(before), ...(now ? devicesOf(now) : [])]))
    queueSlot(localDeviceId, before.id);
}

function queueMoved(id: number): void {
  const routine = getRoutineById(id)(getState());
  if (routine) for (const localDeviceId of new Set(devicesOf(routine))) queueSlot(localDeviceId, id);
}

/** With the time that is left, on some of its devices or all of them. */
function resume(timer: Timer, isMeant: (localDeviceId: string) => boolean = () => true): Promise<string[]> {
  const seconds = Math.max(1, Math.round(((timer.runningUntil ?? 0) - Date.now()) / 1000));
  const tasks = timer.tasks.map((task) => ({ ...task, devices: task.devices.filter(isMeant) }));
  return timerState.addTimerToDevice({ ...timer, tasks, duration: 1000 * seconds });
}

/** Another phone's timer has got the number. On devices that both name, either may have replaced the other. */
async function moveTimer(from: number, to: number): Promise<void> {
  const moved = getTimerById(to)(getState());
  if (!moved?.runningUntil) return;
  const { savedDevices = [] } = moved;
  const other = getTimerById(from)(getState());
  const update = (change: Partial<Timer>) => {
    const timer = getTimerById(to)(getState());
    if (timer) dispatch(timerActions.updateTimer({ ...timer, ...change }));
  };
  try {
    await timerState.deleteTimerFromDevice({ ...moved, id: from });
    if (other?.runningUntil) await resume(other, (id) => savedDevices.includes(id));
    update({ savedDevices: await resume(moved) });
  } catch (error) {
    warnS('moveTimer', error);
    // It runs nowhere any more, and says so.
    update({ runningUntil: 0, savedDevices: [] });
  }
}
