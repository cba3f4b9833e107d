import { applyReceivedSettings } from '#/communication/cloud/sync/applySettings';
import { scheduleMovedSignal } from '#/communication/cloud/sync/syncSignals';
import { routineActions } from '#/devices/schedules/routinesSlice';
import { createWakeupRoutine } from '../../testing/schedules';
import { scheduleConflictSagas } from '../scheduleConflictSagas';
import { RoutineHome } from './RoutineHome';

/** A home in which another phone reports its routines to the app. If the phones disagree, the app corrects the lamp. */
export class SharedRoutineHome extends RoutineHome {
  constructor() {
    super();
    this.app.store.runSaga(scheduleConflictSagas);
  }

  /** Changes the time of the home's only routine, and reports that to the app. The lamp isn't told. */
  otherPhoneChangesRoutine({ from, to }: { from: string; to: string }): void {
    applyReceivedSettings({ routines: [{ ...this.routine(from), ...this.changed({ from, to }) }] });
  }

  /** Deletes the home's only routine from the lamp, and reports to the app that the home has no routines. */
  otherPhoneRemovesRoutine(time: string): void {
    this.otherPhoneDeletesRoutine(time);
    applyReceivedSettings({ routines: [], timers: [] });
  }

  /** The app learns that its routine's number belongs to another phone's routine, which is for another lamp. */
  appChangesNumber(time: string, { from, to }: { from: number; to: number }): void {
    const othersRoutine = createWakeupRoutine(['other-lamp'], { id: from });
    const ownRoutine = { ...this.routine(time), id: to };
    this.numbers.set(time, to);
    const routines = { [from]: othersRoutine, [to]: ownRoutine };
    this.app.store.dispatch(routineActions.setRoutines(routines));
    this.app.store.dispatch(scheduleMovedSignal({ kind: 'routines', from, to }));
  }
}
