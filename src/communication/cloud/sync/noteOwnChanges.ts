import type { Middleware } from '@reduxjs/toolkit';
import { getAccountToken } from '#/core/account/accountSlice';
import type { StoreState } from '#/core/store/storeAccess';
import { findOwnChanges } from './ownChanges';
import { settingsSyncActions } from './settingsSyncSlice';
import { ownChangeTypes } from './syncedActions';

interface MaybeOwn {
  type?: unknown;
  /** May say that the store's listeners can wait, or how the change came about (`syncSignals.ts`). */
  meta?: { isSaved?: boolean; isConclusion?: boolean };
}

/**
 * Notes when the user changes what. It stands behind the background tasks, which must find the note when they
 * hear of the action.
 */
export const noteOwnChanges: Middleware<unknown, StoreState> =
  ({ getState, dispatch }) =>
  (next) =>
  (action) => {
    const { type, meta } = action as MaybeOwn;
    const isOwn = typeof type === 'string' && ownChangeTypes.has(type) && !meta?.isSaved;
    if (!isOwn || !getAccountToken(getState())) return next(action);
    const before = getState();
    const result = next(action);
    const changes = findOwnChanges(before, getState());
    if (Object.keys(changes).length > 0) {
      const { isConclusion } = meta ?? {};
      dispatch({ ...settingsSyncActions.noteOwnChanges(changes, { isConclusion }), meta });
    }
    return result;
  };
