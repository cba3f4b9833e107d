import { settingsSyncActions } from '#/communication/cloud/sync/settingsSyncSlice';
import { dispatch } from '#/core/store/storeAccess';

/** Records that this phone has changed a routine or timer, and that the cloud doesn't have the change yet. */
export function noteUnsavedChange(
  list: 'routines' | 'timers',
  id: number,
  change: 'new' | 'removed' | { part: string },
): void {
  const ownChange =
    typeof change === 'string'
      ? { kind: change, parts: {} }
      : { kind: 'changed' as const, parts: { [change.part]: '' } };
  dispatch(settingsSyncActions.noteOwnChanges({ [list]: { [id]: ownChange } }));
}
