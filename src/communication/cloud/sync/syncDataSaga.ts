import type { Action, PayloadAction } from '@reduxjs/toolkit';
import { delay, fork, put, select, take, takeLatest, takeLeading } from 'redux-saga/effects';
import { accountActions, getAccountToken, loggedInSignal } from '#/core/account/accountSlice';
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
import { isRefusedLogin } from '../api/refusedLogin';
import { isSurelyRegistered, REGISTRATION_MS } from '../socket/keepRegistered';
import { watchSleep } from './hasSlept';
import { listNames } from './homeLists';
import { inTurn } from './inTurn';
import { findOwnChanges } from './ownChanges';
import { paced } from './paced';
import {
  publishAutomations,
  publishSettings,
  readSettings,
  saveAutomationsAgain,
  saveSettings,
  uploaded,
} from './settingsExchange';
import {
  getSettingsSync,
  hasUnsavedChanges,
  hasUntoldChanges,
  isCurrent,
  settingsSyncActions,
} from './settingsSyncSlice';
import { publishedAtOnce, savedAtOnce } from './syncedActions';
import {
  channelOpenSignal,
  cloudDeviceIdUpdateSignal,
  getSentAt,
  readAgainSignal,
  saveUnsafeSignal,
  syncDataFromCloudSignal,
} from './syncSignals';
import { untilLook } from './untilLook';
import { withCloudId } from './withCloudId';

const settingsNames = [...listNames, 'configuration'] as const;

/**
 * Keeps the store and the settings document of the account in step. What comes from the cloud wins,
 * but for changes of the user that are not safe yet (`joinRecords.ts`). An upload replaces the whole
 * document: a store that may have missed changes of other phones reads it first.
 */
export function* syncDataSaga() {
  yield put(settingsSyncActions.noteStart());
  yield fork(watchSleep, noteSleep);
  const uploads = [...savedAtOnce, saveUnsafeSignal.type];
  yield fork(paced<SettingsAction>, uploads, alone(tellOthers));
  yield fork(paced<SettingsAction>, uploads, alone(save));
  yield takeLatest([...publishedAtOnce], alone(syncAutomationsToCloud));
  yield takeLatest([syncDevicesRoomsSignal, readAgainSignal], readChanges);
  yield takeLatest([channelOpenSignal, loggedInSignal], catchUp);
  yield* tryAgain();
  yield takeLeading([settingsSyncActions.noteSaved, homeActions.noteRead], lookWhetherSafe);
  yield takeLatest(cloudDeviceIdUpdateSignal, alone(updateCloudDeviceIdsOnStore));
  yield fork(runNowAndOnEach, [loggedInSignal, syncDataFromCloudSignal], syncDataFromCloud);
}

/** What was on its way when the phone fell asleep may have got lost. */
function noteSleep(): void {
  dispatch(settingsSyncActions.setIsCurrent(false));
  if (hasUnsavedChanges(getState(), settingsNames)) dispatch(readAgainSignal());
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

function* readNow(): Generator {
  const token: string = yield select(getAccountToken);
  if (!token) return;
  yield* inTurn(() => readSettings(token));
  if (getSettingsSync(getState()).isUnheard && isSurelyRegistered()) publishSettings();
  yield put(saveUnsafeSignal());
}

function* readChanges(): Generator {
  try {
    yield* readNow();
  } catch {
    // The app goes on with what it has, and `tryAgain` sees to the rest.
  }
}

/** Only once the phone is sure to hear of every change, or it would miss those in between. */
function* catchUp(): Generator {
  yield delay(REGISTRATION_MS);
  yield* readChanges();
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
    if (isRefusedLogin(getAccountToken(getState()))) return;
    yield delay(pause);
    pause = getNextPause(pause);
    yield put(readAgainSignal());
  });
}

/** Reads the cloud again some time after each save: only what it still holds then is safe. */
function* lookWhetherSafe(): Generator {
  // Whatever a look leaves open, the next one waits.
  for (let pause = 0; ; pause = FIRST_PAUSE) {
    const wait = untilLook(getSettingsSync(getState()), settingsNames);
    if (wait === undefined) return;
    yield delay(Math.max(wait, pause));
    try {
      yield* readNow();
    } catch {
      yield take(homeActions.noteRead); // `tryAgain` sees to that
    }
  }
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

/** At once, also while an earlier save is still under way. */
function* tellOthers({ type }: SettingsAction) {
  const token: string = yield select(getAccountToken);
  if (!token || !isCurrent(getState())) return;
  if (type !== saveUnsafeSignal.type || hasUntoldChanges(getState(), uploaded)) publishSettings();
}

/** What is refused although the cloud can be read is tried again, ever more rarely. */
let pauseAfterRefusal = FIRST_PAUSE;

function* save(action: SettingsAction) {
  const token: string = yield select(getAccountToken);
  if (!token || isRefusedLogin(token)) return;
  const isForUnsaved = action.type === saveUnsafeSignal.type;
  const isSaved: boolean = yield* inTurn(() => saveSettings(token, { tag: tagOf(action), isForUnsaved }));
  const areAutomationsSaved: boolean = hasUnsavedChanges(getState(), ['automations'])
    ? yield* inTurn(() => saveAutomationsAgain(token))
    : true;
  if (isSaved && areAutomationsSaved) pauseAfterRefusal = FIRST_PAUSE;
  else if (isCurrent(getState())) yield fork(saveLater);
}

function* saveLater() {
  const pause = pauseAfterRefusal;
  pauseAfterRefusal = getNextPause(pause);
  yield delay(pause);
  yield put(saveUnsafeSignal());
}

function* syncAutomationsToCloud(action: Action) {
  const token: string = yield select(getAccountToken);
  if (!token) return;
  // The automation service has taken them before the store did.
  const { count } = getSettingsSync(getState());
  yield put(settingsSyncActions.noteSaved({ count, names: ['automations'], sentAt: getSentAt(action) }));
  // A store that lacks some would take them from the other phones.
  if (!isCurrent(getState())) yield* inTurn(() => readSettings(token));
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
  // The upload takes the place of all automations, also of those that nobody has told.
  yield* inTurn(() => readSettings(token));
  if (isCurrent(getState())) publishAutomations();
  yield* inTurn(() => saveSettings(token, { tag: automationsUpdate, withAutomations: true }));
}
