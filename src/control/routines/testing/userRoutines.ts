import { dispatch } from '#/core/store/storeAccess';
import { type Routine, routineActions } from '#/devices/schedules/routinesSlice';
import { routineState } from '../routineState';

/** Creates a routine as the user does: stores it, and sends it to its devices. */
export function createRoutine(routine: Routine): Routine {
  dispatch(routineActions.updateRoutine(routine));
  routineState.addRoutineToAllDevices(routine, []);
  return routine;
}

/** Edits a routine as the user does, and returns the new version. */
export function editRoutine(before: Routine, change: Partial<Routine>): Routine {
  const after = { ...before, ...change };
  dispatch(routineActions.updateRoutine(after));
  routineState.updateRoutineOnAllDevices(before, after);
  return after;
}

/** Removes a routine as the user does. */
export function removeRoutine(routine: Routine): void {
  dispatch(routineActions.deleteRoutine(routine.id));
  routineState.deleteRoutineFromAllDevices(routine);
}

/** Switches a routine off as the user does. Its devices delete it, and the app keeps it. */
export function switchOffRoutine(routine: Routine): void {
  dispatch(routineActions.updateRoutine({ ...routine, isEnabled: false }));
  routineState.deleteRoutineFromAllDevices(routine);
}
