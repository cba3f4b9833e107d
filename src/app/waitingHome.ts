import type { Reducer, UnknownAction } from '@reduxjs/toolkit';
import { logoutActions } from '#/communication/cloud/api/logoutActions';
import { syncedListNames } from '#/communication/cloud/document/homeLists';
import { getSettlingTime } from '#/communication/cloud/sync/readLag';
import { findRecentChanges, hasUnsavedChanges } from '#/communication/cloud/sync/settingsSyncSlice';
import { accountActions, getAccountToken, getUserId } from '#/core/account/accountSlice';
import { cloudTime } from '#/core/cloudTime';
import type { StoreState } from '#/core/store/storeAccess';
import { ageOf } from '#/core/time';
import { type DeviceRecord, getAllDevices } from '#/devices/devicesSlice';
import { effectActions } from '#/devices/effects/effectsSlice';
import { restoreSlice } from './restoreState';

/*
 * If a user is logged out before the cloud has all their changes, the phone sets their home aside and restores it at
 * their next login. Until then, screens, connections and uploads can't access that home, and no other user ever sees
 * it. If the cloud has everything, no home is set aside.
 */

export interface WaitingHome {
  /** "" if no home is set aside. */
  ownerId: string;
  /** Whole slices, or the parts of them that belong to the account. */
  slices: Record<string, object>;
}

declare module '#/core/store/storeAccess' {
  interface StoreState {
    waitingHome: WaitingHome;
  }
}

const noHome: WaitingHome = { ownerId: '', slices: {} };

/** Returns the state unchanged. The waiting home is only changed by `withWaitingHome`. */
export const waitingHomeReducer = (state: WaitingHome = noHome): WaitingHome => state;

/** Whether only this phone has the keys of a device: its setup isn't finished, or couldn't be saved in the cloud. */
const isOnlyOnThisPhone = ({ onboardingComplete, onBoardingError }: DeviceRecord): boolean =>
  !onboardingComplete || Boolean(onBoardingError);

/**
 * Whether this phone has changed something so recently that an older save from another phone may still overwrite it in
 * the cloud. In that case, only this phone has the change.
 */
const hasJustChanged = (state: StoreState): boolean =>
  ageOf(state.settingsSync.changedAt, cloudTime()) < getSettlingTime() &&
  syncedListNames.some((name) => findRecentChanges(state, name).own.length > 0);

const isFullyInCloud = (state: StoreState): boolean =>
  !hasUnsavedChanges(state, syncedListNames) &&
  !hasJustChanged(state) &&
  !getAllDevices(state).some(isOnlyOnThisPhone);

function setHomeAside(state: StoreState): StoreState {
  const ownerId = getUserId(state);
  if (!ownerId || isFullyInCloud(state)) return state;
  const { devices, rooms, deviceGroups, routines, timers, automations, deviceConfig } = state;
  const { settingsSync, home, app, musicSync } = state;
  const { isEnabled, network, audioStream } = musicSync;
  const slices = {
    ...{ devices, rooms, deviceGroups, routines, timers, automations, deviceConfig },
    ...{ settingsSync, home },
    app: { isVanteriBlackSkinUser: app.isVanteriBlackSkinUser },
    musicSync: { isEnabled, network, audioStream },
  };
  return { ...state, waitingHome: { ownerId, slices } };
}

const discardHome = (state: StoreState): StoreState => ({ ...state, waitingHome: noHome });

/** Wraps the root reducer, so that a home with unsaved changes survives a logout. */
export const withWaitingHome =
  <State extends StoreState>(reduce: Reducer<State>): Reducer<State> =>
  (state, action) => {
    const isLogout = state && accountActions.logout.match(action);
    const prepareLogout = isLogout && action.payload?.discardsHome ? discardHome : setHomeAside;
    const next = reduce(isLogout ? (prepareLogout(state) as State) : state, action);
    const { ownerId, slices } = next.waitingHome;
    const userId = getAccountToken(next) && getUserId(next);
    if (!ownerId || !userId) return next;

    const empty = { ...next, waitingHome: noHome };
    // After a logout, the user's effects stay on the phone until somebody else logs in.
    if (userId !== ownerId) return reduce(empty, effectActions.resetEffects());
    const restored = Object.entries(slices).map(([name, slice]) => [
      name,
      restoreSlice(name, slice, { ...next[name as keyof StoreState] }),
    ]);
    return { ...empty, ...Object.fromEntries(restored) };
  };

/**
 * Completes a logout during which the phone was switched off. The login has been removed by then, but the home is still
 * stored.
 */
export function completeLogout<State extends StoreState>(state: State, reduce: Reducer<State>): State {
  if (getAccountToken(state) || !getUserId(state)) return state;
  return logoutActions().reduce<State>((left, action: UnknownAction) => reduce(left, action), state);
}
