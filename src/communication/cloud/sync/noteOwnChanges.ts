import type { Middleware } from '@reduxjs/toolkit';
import { getAccountToken } from '#/core/account/accountSlice';
import type { StoreState } from '#/core/store/storeAccess';
import { findOwnChanges } from './ownChanges';
import { settingsSyncActions } from './settingsSyncSlice';
import { ownChangeTypes } from './syncedActions';

interface MaybeOwn {
  type?: unknown;
  /** May say that the store's listeners can wait, or when the cloud has taken the change. */
  meta?: { sentAt?: number };
}

/**
 * Remembers what the user changes until it is safe. It stands behind the background tasks, which must
 * find the note when they hear of the action.
 */
export const noteOwnChanges: Middleware<unknown, StoreState> =
  ({ getState, dispatch }) =>
  (next) =>
  (action) => {
    const { type, meta } = action as MaybeOwn;
    if (typeof type !== 'string' || !ownChangeTypes.has(type) || !getAccountToken(getState())) {
      return next(action);
    }
    const before = getState();
    const result = next(action);
    const changes = findOwnChanges(before, getState());
    if (Object.keys(changes).length > 0)
      dispatch({ ...settingsSyncActions.noteOwnChanges(changes, meta?.sentAt), meta });
    return result;
  };
