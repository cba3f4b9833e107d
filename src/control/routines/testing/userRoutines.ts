import { dispatch } from '#/core/store/storeAccess';
import { type Routine, routineActions } from '#/devices/schedules/routinesSlice';
import { routineCommands } from '../routineCommands';

/** Creates a routine as the user does: stores it, and sends it to its devices. */
export function createRoutine(routine: Routine): Routine {
  dispatch(routineActions.updateRoutine(routine));
  routineCommands.addRoutineToAllDevices(routine, []);
  return routine;
}

/** Edits a routine as the user does, and returns the new version. */
export function editRoutine(before: Routine, change: Partial<Routine>): Routine {
  const after = { ...before, ...change };
  dispatch(routineActions.updateRoutine(after));
  routineCommands.updateRoutineOnAllDevices(before, after);
  return after;
}

/** Removes a routine as the user does. */
export function removeRoutine(routine: Routine): void {
  dispatch(routineActions.deleteRoutine(routine.id));
  routineCommands.deleteRoutineFromAllDevices(routine);
}

/** Switches a routine off as the user does. Its devices delete it, and the app keeps it. */
export function switchOffRoutine(routine: Routine): void {
  dispatch(routineActions.updateRoutine({ ...routine, isEnabled: false }));
  routineCommands.deleteRoutineFromAllDevices(routine);
}
