import { findOwnChanges } from '#/communication/cloud/sync/ownChanges';
import { settingsSyncActions } from '#/communication/cloud/sync/settingsSyncSlice';
import { dispatch, getState } from '#/core/store/storeAccess';

/** Makes a change on this phone that the cloud doesn't have yet. All other changes in tests count as saved. */
export function changeWithoutSaving(change: () => void): void {
  const before = getState();
  change();
  dispatch(settingsSyncActions.noteOwnChanges(findOwnChanges(before, getState())));
}
