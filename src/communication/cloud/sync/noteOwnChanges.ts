import type { Middleware } from '@reduxjs/toolkit';
import { getAccountToken } from '#/core/account/accountSlice';
import type { StoreState } from '#/core/store/storeAccess';
import { findOwnChanges } from './ownChanges';
import { settingsSyncActions } from './settingsSyncSlice';
import { ownChangeTypes } from './syncedActions';

interface MaybeOwn {
  type?: unknown;
  /** How the change came about (`syncSignals.ts`). May also contain `SHOULD_AUTOBATCH`. */
  meta?: { isSaved?: boolean; isDerived?: boolean };
}

/**
 * Notes what the user changes, and when. This middleware comes after the saga middleware, so that the sagas find the
 * notes when they receive the action.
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
      const { isDerived } = meta ?? {};
      dispatch({ ...settingsSyncActions.noteOwnChanges(changes, { isDerived }), meta });
    }
    return result;
  };
