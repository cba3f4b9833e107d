import { dispatch, getState } from '#/core/store/storeAccess';
import { getRoomById, roomActions } from '#/devices/roomsSlice';
import { getRoutines, routineActions } from '#/devices/schedules/routinesSlice';
import type { ScheduleTask } from '#/devices/schedules/scheduleTask';
import { getTimers, timerActions } from '#/devices/schedules/timersSlice';
import { nameOfTask } from './taskNames';

/** The room's devices stay, on their own, in the routines and timers that the room brought them into. */
export function removeRoom(id: string): void {
  if (!getRoomById(id)(getState())) return;
  dispatch(roomActions.removeRoom(id));
  const namesRoom = ({ rooms = [] }: ScheduleTask) => rooms.includes(id);
  const leave = (task: ScheduleTask): ScheduleTask => {
    if (!namesRoom(task)) return task;
    const rest = { ...task, rooms: task.rooms.filter((room) => room !== id) };
    return { ...rest, name: nameOfTask(rest) };
  };
  for (const routine of getRoutines(getState())) {
    if (!routine.tasks.some(namesRoom)) continue;
    dispatch(routineActions.updateRoutine({ ...routine, tasks: routine.tasks.map(leave) }));
  }
  for (const timer of getTimers(getState())) {
    if (!timer.tasks.some(namesRoom)) continue;
    dispatch(timerActions.updateTimer({ ...timer, tasks: timer.tasks.map(leave) }));
  }
}
