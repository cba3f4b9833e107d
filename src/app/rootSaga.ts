import { REHYDRATE } from 'redux-persist';
import { spawn, take } from 'redux-saga/effects';
import { configUpdatesSagas } from '#/devices/deviceConfigSagas';

/** The background tasks of the app, started in this order once the stored state is back. */
const taskGroups: (() => Generator)[] = [configUpdatesSagas];

export function* rootSaga() {
  yield take(REHYDRATE);
  // Detached: a group that fails takes no other one with it.
  for (const group of taskGroups) yield spawn(group);
}
