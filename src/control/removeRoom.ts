import { dispatch, getState } from '#/core/store/storeAccess';
import { getRoomById, roomActions } from '#/devices/roomsSlice';
import { getRoutines, routineActions } from '#/devices/schedules/routinesSlice';
import type { ScheduleTask } from '#/devices/schedules/scheduleTask';
import { getTimers, timerActions } from '#/devices/schedules/timersSlice';
import { nameOfTask } from './taskNames';

/** Removes a room. Its devices stay in the routines and timers that included the room. */
export function removeRoom(id: string): void {
  if (!getRoomById(id)(getState())) return;
  dispatch(roomActions.removeRoom(id));
  const includesRoom = ({ rooms = [] }: ScheduleTask) => rooms.includes(id);
  const removeFromTask = (task: ScheduleTask): ScheduleTask => {
    if (!includesRoom(task)) return task;
    const rest = { ...task, rooms: task.rooms.filter((room) => room !== id) };
    return { ...rest, name: nameOfTask(rest) };
  };
  for (const routine of getRoutines(getState())) {
    if (!routine.tasks.some(includesRoom)) continue;
    dispatch(routineActions.updateRoutine({ ...routine, tasks: routine.tasks.map(removeFromTask) }));
  }
  for (const timer of getTimers(getState())) {
    if (!timer.tasks.some(includesRoom)) continue;
    dispatch(timerActions.updateTimer({ ...timer, tasks: timer.tasks.map(removeFromTask) }));
  }
}
