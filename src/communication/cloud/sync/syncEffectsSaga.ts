import { call, fork, put, select, takeLatest } from 'redux-saga/effects';
import { getAccountToken, getProfile, loggedInSignal, type UserProfile } from '#/core/account/accountSlice';
import { logS } from '#/core/logging/log';
import { describeFailure } from '#/core/requests/request';
import { runNowAndOnEach } from '#/core/store/runNowAndOnEach';
import type { Effect } from '#/devices/effects/effect';
import { effectActions, getEffects } from '#/devices/effects/effectsSlice';
import { cloudService } from '../api/cloudService';
import { webSocketEffectEmitter } from './emitters';
import { channelOpenSignal } from './syncSignals';

const { addEffect, deleteEffect, updateEffect, resetEffects } = effectActions;

/** The last change here was made while the channel was closed. */
let isUntold = false;

/** Takes the user's effects from the cloud, and tells the user's other phones what changes here. */
export function* syncEffectsSaga() {
  for (const change of [addEffect, deleteEffect, updateEffect, resetEffects]) {
    yield takeLatest(change, publishEffects);
  }
  yield fork(runNowAndOnEach, [loggedInSignal, channelOpenSignal], fetchEffects);
}

function* fetchEffects(): Generator {
  const token: string = yield select(getAccountToken);
  if (!token) return;
  try {
    const before: Effect[] = yield select(getEffects);
    const effects: Effect[] = yield call(cloudService.getEffects, token);
    const currentToken: string = yield select(getAccountToken);
    if (currentToken !== token) return; // they belong to a user who has left
    const current: Effect[] = yield select(getEffects);
    // A change that was made meanwhile may be missing from the answer.
    if (current !== before) return yield* fetchEffects();
    yield put(effectActions.setEffects(effects));
    if (isUntold) yield* publishEffects();
  } catch (error) {
    logS('syncEffects', 'error syncEffects', describeFailure(error).message);
  }
}

function* publishEffects(): Generator {
  const token: string = yield select(getAccountToken);
  const { smoId }: UserProfile = yield select(getProfile);
  const effects: Effect[] = yield select(getEffects);
  if (token && smoId) isUntold = !webSocketEffectEmitter(smoId, effects);
}
