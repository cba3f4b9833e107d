import type { Middleware } from '@reduxjs/toolkit';
import { getAccountToken } from '#/core/account/accountSlice';
import type { StoreState } from '#/core/store/storeAccess';
import { findOwnChanges } from './ownChanges';
import { tellRevision } from './revisions';
import { settingsSyncActions } from './settingsSyncSlice';
import { ownChangeTypes } from './syncedActions';

interface MaybeOwn {
  type?: unknown;
  payload?: { debugId?: string } | null;
  /** May say that the store's listeners can wait. */
  meta?: unknown;
}

/**
 * Remembers what the user changes until it is safe. It stands behind the background tasks, which must
 * find the note when they hear of the action.
 */
export const noteOwnChanges: Middleware<unknown, StoreState> =
  ({ getState, dispatch }) =>
  (next) =>
  (action) => {
    const { type, payload, meta } = action as MaybeOwn;
    if (typeof type !== 'string' || !ownChangeTypes.has(type) || !getAccountToken(getState())) {
      return next(action);
    }
    const before = getState();
    const result = next(action);
    const changes = findOwnChanges(before, getState());
    if (Object.keys(changes).length === 0) return result;
    dispatch({ ...settingsSyncActions.noteOwnChanges(changes), meta });
    // What devices report of themselves is no user's change.
    if (!payload?.debugId) tellRevision(before, getState(), changes);
    return result;
  };
