import type { Action } from 'redux-saga';
import { call, delay, fork, put, select, takeLatest, takeLeading } from 'redux-saga/effects';
import { getAccountToken, getProfile, loggedInSignal, type UserProfile } from '#/core/account/accountSlice';
import { logS } from '#/core/logging/log';
import { describeFailure } from '#/core/requests/request';
import { runNowAndOnEach } from '#/core/store/runNowAndOnEach';
import { getState } from '#/core/store/storeAccess';
import { FIRST_PAUSE, getNextPause } from '#/core/time';
import type { Effect } from '#/devices/effects/effect';
import { effectActions, getAllEffects } from '#/devices/effects/effectsSlice';
import { connectionTimes } from '../../connectionTimes';
import { cloudService } from '../api/cloudService';
import { isRefusedLogin, noteRefusedLogin } from '../api/refusedLogin';
import { webSocketEffectEmitter } from './emitters';
import { isAwakeSinceRead, knowsEffects, readEffects } from './readEffects';
import { getSettingsSync, hasUnsavedChanges, isUnsaved, settingsSyncActions } from './settingsSyncSlice';
import { effectChanges } from './syncedActions';
import { channelOpenSignal, getSentAt, saveUnsafeEffectsSignal } from './syncSignals';
import { untilLook } from './untilLook';

const names = ['effects'] as const;

/** The last change here could not be told to the others. */
let isUntold = false;

/** Takes the user's effects from the cloud, and tells the user's other phones what changes here. */
export function* syncEffectsSaga() {
  yield takeLatest([...effectChanges], noteChange);
  yield takeLeading([settingsSyncActions.noteSaved, effectActions.setEffects], lookWhetherSafe);
  yield takeLeading(saveUnsafeEffectsSignal, saveAgain);
  yield fork(runNowAndOnEach, [loggedInSignal, channelOpenSignal], keepFetching);
}

/** With growing pauses, until the list has come or the user leaves. */
function* keepFetching(): Generator {
  for (let pause = FIRST_PAUSE; ; pause = getNextPause(pause)) {
    const token: string = yield select(getAccountToken);
    if (!token || isRefusedLogin(token)) return;
    try {
      yield call(readEffects, token);
      if (isUntold) yield* publishEffects();
      return;
    } catch (error) {
      noteRefusedLogin(token, error);
      logS('syncEffects', 'error syncEffects', describeFailure(error).message);
    }
    yield delay(pause);
  }
}

/** The cloud has taken the change before the store did, which does not make it safe (`joinRecords.ts`). */
function* noteChange(action: Action): Generator {
  const { count } = getSettingsSync(getState());
  yield put(settingsSyncActions.noteSaved({ count, names, sentAt: getSentAt(action) }));
  yield* publishEffects();
  if (!isAwakeSinceRead()) yield* keepFetching();
}

function* publishEffects(): Generator {
  const token: string = yield select(getAccountToken);
  const { smoId }: UserProfile = yield select(getProfile);
  const effects: Effect[] = yield select(getAllEffects);
  if (!token || !smoId) return;
  // What it tells takes the place of the account's whole list.
  isUntold = !knowsEffects(token) || !webSocketEffectEmitter(smoId, effects);
}

function* lookWhetherSafe(): Generator {
  for (let pause = 0; ; pause = FIRST_PAUSE) {
    const wait = untilLook(getSettingsSync(getState()), names);
    if (wait === undefined || isRefusedLogin(getAccountToken(getState()))) return;
    yield delay(Math.max(wait, pause));
    yield* keepFetching();
  }
}

/** Saves each change again that another phone's list has undone. */
function* saveAgain(): Generator {
  for (let pause = connectionTimes.gathering; hasUnsavedChanges(getState(), names); ) {
    yield delay(pause);
    const token: string = yield select(getAccountToken);
    if (!token || isRefusedLogin(token)) return;
    try {
      const { count, claims } = getSettingsSync(getState());
      const sent = { count, names, sentAt: Date.now() };
      yield put(settingsSyncActions.noteOut(sent));
      const unsaved = Object.entries(claims.effects ?? {}).filter(([, change]) => isUnsaved(change));
      const effects = getAllEffects(getState()).filter(({ id }) =>
        unsaved.some(([unsavedId]) => unsavedId === String(id)),
      );
      const removed = unsaved.flatMap(([id, { kind }]) => (kind === 'removed' ? Number(id) : []));
      if (effects.length > 0) yield call(cloudService.addUpdateEffects, token, effects);
      if (removed.length > 0) yield call(cloudService.deleteEffects, token, removed);
      yield put(settingsSyncActions.noteSaved(sent));
      // The list that is told must not lack what somebody has saved unheard.
      isUntold = true;
      yield* keepFetching();
      pause = connectionTimes.uploadRest;
    } catch (error) {
      noteRefusedLogin(token, error);
      logS('syncEffects', 'error saveAgain', describeFailure(error).message);
      pause = getNextPause(Math.max(pause, FIRST_PAUSE));
    }
  }
}
