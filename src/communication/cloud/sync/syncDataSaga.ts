import type { PayloadAction } from '@reduxjs/toolkit';
import { call, delay, fork, put, select, takeLatest } from 'redux-saga/effects';
import { accountActions, getAccountToken, getProfile, loggedInSignal } from '#/core/account/accountSlice';
import { useAppLaunchStore } from '#/core/appLaunchStore';
import { warnS } from '#/core/logging/log';
import { describeFailure } from '#/core/requests/request';
import { sameData } from '#/core/sameData';
import { runNowAndOnEach } from '#/core/store/runNowAndOnEach';
import { dispatch, getState } from '#/core/store/storeAccess';
import { FIRST_PAUSE, getNextPause } from '#/core/time';
import { syncDevicesRoomsSignal } from '#/devices/devicesSlice';
import { homeActions } from '#/devices/homeSlice';
import { automationActions, getAutomations } from '#/devices/schedules/automationsSlice';
import { webSocketSnycDataEmitter } from './emitters';
import { inTurn } from './inTurn';
import { findOwnChanges } from './ownChanges';
import { publishSettings, readSettings, saveSettings } from './settingsExchange';
import { getSettingsSync, hasUnsentChanges, settingsSyncActions } from './settingsSyncSlice';
import { publishedAtOnce, savedAtOnce } from './syncedActions';
import {
  channelOpenSignal,
  cloudDeviceIdUpdateSignal,
  readAgainSignal,
  saveUnsentSignal,
  syncDataFromCloudSignal,
} from './syncSignals';
import { withCloudId } from './withCloudId';

/**
 * Keeps the store and the settings document of the account in step. What comes from the cloud wins,
 * but for changes of the user that the cloud has not confirmed. An upload replaces the whole document:
 * a store that may have missed changes of other phones reads it first.
 */
export function* syncDataSaga() {
  // Much may have happened while the app was away.
  yield put(settingsSyncActions.setIsCurrent(false));
  for (const type of savedAtOnce) yield takeLatest(type, alone(syncDataSagaToCloud));
  for (const type of publishedAtOnce) yield takeLatest(type, alone(syncAutomationsToCloud));
  yield takeLatest(saveUnsentSignal, alone(saveUnsentChanges));
  yield takeLatest([channelOpenSignal, syncDevicesRoomsSignal, readAgainSignal], readChanges);
  yield* tryAgain();
  yield takeLatest(cloudDeviceIdUpdateSignal, alone(updateCloudDeviceIdsOnStore));
  yield fork(runNowAndOnEach, [loggedInSignal, syncDataFromCloudSignal], syncDataFromCloud);
}

/** A run that fails ends without the other tasks. */
const alone = <A>(task: (action: A) => Generator) =>
  function* (action: A) {
    try {
      yield* task(action);
    } catch (error) {
      warnS('syncDataSaga', 'to sync data to cloud main', describeFailure(error).message);
    }
  };

function* readChanges(): Generator {
  const token: string = yield select(getAccountToken);
  if (!token) return;
  try {
    yield* inTurn(() => readSettings(token));
    yield put(saveUnsentSignal());
  } catch {
    // The app goes on with what it has, and `tryAgain` sees to the rest.
  }
}

/** After a failed read, with growing pauses, until one succeeds or the user leaves. */
function* tryAgain() {
  const { noteFailedRead, noteRead } = homeActions;
  let pause = FIRST_PAUSE;
  yield takeLatest([noteFailedRead, noteRead, accountActions.logout], function* ({ type }) {
    if (type !== noteFailedRead.type) {
      pause = FIRST_PAUSE;
      return;
    }
    yield delay(pause);
    pause = getNextPause(pause);
    yield put(readAgainSignal());
  });
}

/** The first fetch after a start or a login, for which the app waits. */
function* syncDataFromCloud() {
  const token: string = yield select(getAccountToken);
  yield* readChanges();
  const currentToken: string = yield select(getAccountToken);
  if (currentToken !== token) return; // the next user's login ends with a fetch of its own
  useAppLaunchStore.getState().setUserSettingsReadyState('loaded');
  yield put(accountActions.setLoading(false));
}

type SettingsAction = PayloadAction<{ debugId?: string } | undefined>;

const tagOf = ({ type, payload }: SettingsAction): string =>
  payload?.debugId ? `${type}-${payload.debugId}` : type;

function* syncDataSagaToCloud(action: SettingsAction) {
  const token: string = yield select(getAccountToken);
  if (!token) return;
  if (getSettingsSync(getState()).isCurrent) publishSettings();
  const upload = { tag: tagOf(action), withAutomations: action.type === automationsUpdate };
  yield* inTurn(() => saveSettings(token, upload));
}

function* saveUnsentChanges() {
  yield delay(0); // an upload that waits for its turn goes first, and takes the others along
  const token: string = yield select(getAccountToken);
  if (!token || !hasUnsentChanges(getState())) return;
  const upload = { tag: saveUnsentSignal.type, isForUnsent: true };
  yield* inTurn(() => saveSettings(token, upload));
}

function publishAutomations(): void {
  const { smoId } = getProfile(getState());
  if (!smoId) return;
  const { count } = getSettingsSync(getState());
  const isSent = webSocketSnycDataEmitter(smoId, { automations: getAutomations(getState()) });
  if (isSent) dispatch(settingsSyncActions.confirmSent({ count, names: ['automations'] }));
}

function* syncAutomationsToCloud() {
  const token: string = yield select(getAccountToken);
  if (!token) return;
  // A store that lacks some would take them from the other phones.
  if (!getSettingsSync(getState()).isCurrent) yield* inTurn(() => readSettings(token));
  publishAutomations();
}

/** The type under which the cloud's log finds uploads that carry the automations. */
const automationsUpdate = 'settingsAutomation/update';

function* updateCloudDeviceIdsOnStore({ payload }: ReturnType<typeof cloudDeviceIdUpdateSignal>) {
  const token: string = yield select(getAccountToken);
  if (!token) return;
  const before = getState();
  const automations = getAutomations(before).map((automation) => withCloudId(automation, payload));
  if (sameData(automations, getAutomations(before))) return;
  dispatch(automationActions.setAutomations(Object.fromEntries(automations.map((each) => [each.id, each]))));
  dispatch(settingsSyncActions.noteOwnChanges(findOwnChanges(before, getState())));
  if (getSettingsSync(getState()).isCurrent) publishAutomations();
  yield call(syncDataSagaToCloud, { type: automationsUpdate, payload: undefined });
}
