import { call, delay, fork, put, select, takeLatest } from 'redux-saga/effects';
import { getAccountToken, getProfile, loggedInSignal, type UserProfile } from '#/core/account/accountSlice';
import { logS } from '#/core/logging/log';
import { describeFailure } from '#/core/requests/request';
import { runNowAndOnEach } from '#/core/store/runNowAndOnEach';
import { FIRST_PAUSE, getNextPause } from '#/core/time';
import type { Effect } from '#/devices/effects/effect';
import { effectActions, getAllEffects } from '#/devices/effects/effectsSlice';
import { cloudService } from '../api/cloudService';
import { webSocketEffectEmitter } from './emitters';
import { channelOpenSignal } from './syncSignals';

const { addEffect, deleteEffect, updateEffect, resetEffects } = effectActions;

/** Whose effects this phone holds: what it tells takes the place of the account's whole list. */
let owner = '';

/** The last change here could not be told to the others. */
let isUntold = false;

/** Takes the user's effects from the cloud, and tells the user's other phones what changes here. */
export function* syncEffectsSaga() {
  for (const change of [addEffect, deleteEffect, updateEffect, resetEffects]) {
    yield takeLatest(change, publishEffects);
  }
  yield fork(runNowAndOnEach, [loggedInSignal, channelOpenSignal], keepFetching);
}

/** With growing pauses, until the list has come or the user leaves. */
function* keepFetching(): Generator {
  for (let pause = FIRST_PAUSE; ; pause = getNextPause(pause)) {
    const token: string = yield select(getAccountToken);
    if (!token) return;
    try {
      return yield* fetchEffects(token);
    } catch (error) {
      owner = '';
      logS('syncEffects', 'error syncEffects', describeFailure(error).message);
    }
    yield delay(pause);
  }
}

function* fetchEffects(token: string): Generator {
  const before: Effect[] = yield select(getAllEffects);
  const effects: Effect[] = yield call(cloudService.getEffects, token);
  const currentToken: string = yield select(getAccountToken);
  if (currentToken !== token) return; // they belong to a user who has left
  const current: Effect[] = yield select(getAllEffects);
  // A change that was made meanwhile may be missing from the answer.
  if (current !== before) return yield* fetchEffects(token);
  yield put(effectActions.setEffects(effects));
  owner = token;
  if (isUntold) yield* publishEffects();
}

function* publishEffects(): Generator {
  const token: string = yield select(getAccountToken);
  const { smoId }: UserProfile = yield select(getProfile);
  const effects: Effect[] = yield select(getAllEffects);
  if (token && smoId) isUntold = owner !== token || !webSocketEffectEmitter(smoId, effects);
}
