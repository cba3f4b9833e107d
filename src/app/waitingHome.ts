import type { Reducer, UnknownAction } from '@reduxjs/toolkit';
import { leavingActions } from '#/communication/cloud/api/leavingActions';
import { keptNames } from '#/communication/cloud/document/homeLists';
import { getLookAge } from '#/communication/cloud/sync/readLag';
import { findLateChanges, hasUnsavedChanges } from '#/communication/cloud/sync/settingsSyncSlice';
import { accountActions, getAccountToken, getUserId } from '#/core/account/accountSlice';
import { homeTime } from '#/core/homeTime';
import type { StoreState } from '#/core/store/storeAccess';
import { ageOf } from '#/core/time';
import { type DeviceRecord, getAllDevices } from '#/devices/devicesSlice';
import { effectActions } from '#/devices/effects/effectsSlice';
import { restoreSlice } from './restoreState';

/*
 * Who leaves or is thrown out while the cloud has yet to take something finds his home as it was when he logs in
 * again. Until then it lies aside, where no screen, no link to a device and no upload meets it. Whoever logs in as
 * somebody else never sees it. A home that the cloud has for good is not laid aside.
 */

export interface WaitingHome {
  /** "" while there is none. */
  ownerId: string;
  /** Slices, or the part of them that belongs to the account. */
  slices: Record<string, object>;
}

declare module '#/core/store/storeAccess' {
  interface StoreState {
    waitingHome: WaitingHome;
  }
}

const nobodys: WaitingHome = { ownerId: '', slices: {} };

/** Only `withWaitingHome` changes it. */
export const waitingHomeReducer = (state: WaitingHome = nobodys): WaitingHome => state;

/** Nobody else has the keys of a device that is on its way home, or was set up while the cloud was away. */
const isHereAlone = ({ onboardingComplete, onBoardingError }: DeviceRecord): boolean =>
  !onboardingComplete || Boolean(onBoardingError);

/** An older save of another phone may still arrive, and then this one alone knows better. */
const hasJustChanged = (state: StoreState): boolean =>
  ageOf(state.settingsSync.changedAt, homeTime()) < getLookAge() &&
  keptNames.some((name) => findLateChanges(state, name).own.length > 0);

const isInCloud = (state: StoreState): boolean =>
  !hasUnsavedChanges(state, keptNames) && !hasJustChanged(state) && !getAllDevices(state).some(isHereAlone);

function setAside(state: StoreState): StoreState {
  const ownerId = getUserId(state);
  if (!ownerId || isInCloud(state)) return state;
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

const letGo = (state: StoreState): StoreState => ({ ...state, waitingHome: nobodys });

/** Adds to a reducer of the whole store that a home waits for its owner. */
export const withWaitingHome =
  <State extends StoreState>(reduce: Reducer<State>): Reducer<State> =>
  (state, action) => {
    const isLeaving = state && accountActions.logout.match(action);
    const leave = isLeaving && action.payload?.isAccountGone ? letGo : setAside;
    const next = reduce(isLeaving ? (leave(state) as State) : state, action);
    const { ownerId, slices } = next.waitingHome;
    const userId = getAccountToken(next) && getUserId(next);
    if (!ownerId || !userId) return next;

    const empty = { ...next, waitingHome: nobodys };
    // The scenes of the last user stay with the phone for as long as nobody else comes.
    if (userId !== ownerId) return reduce(empty, effectActions.resetEffects());
    const returned = Object.entries(slices).map(([name, slice]) => [
      name,
      restoreSlice(name, slice, { ...next[name as keyof StoreState] }),
    ]);
    return { ...empty, ...Object.fromEntries(returned) };
  };

/** A phone that went off in the moment of a logout may have kept the home, and no login for it. */
export function endLogout<State extends StoreState>(state: State, reduce: Reducer<State>): State {
  if (getAccountToken(state) || !getUserId(state)) return state;
  return leavingActions().reduce<State>((left, action: UnknownAction) => reduce(left, action), state);
}
