import { dispatch } from '#/core/store/storeAccess';
import { settingsSyncActions } from '../settingsSyncSlice';

// Until all phones know of a removal, the app keeps a note of it. Both functions only write this note.

export function removeTimerOnThisPhone(id: number): void {
  dispatch(settingsSyncActions.noteOwnChanges({ timers: { [id]: { kind: 'removed', parts: {} } } }));
}

export function removeTimerOnOtherPhone(id: number): void {
  const creationTime = 0; // not known
  const times = { [id]: { removed: { [creationTime]: Date.now() } } };
  dispatch(settingsSyncActions.noteReceived({ name: 'timers', unsaved: {}, times }));
}
