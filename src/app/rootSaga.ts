import { REHYDRATE } from 'redux-persist';
import { spawn, take } from 'redux-saga/effects';
import { keepDeviceStates } from '#/communication/connections/keepDeviceStates';
import { broadcastSagas } from '#/communication/discovery/broadcastSagas';
import { appConfigSagas } from '#/core/appConfigSagas';
import { configUpdatesSagas } from '#/devices/deviceConfigSagas';
import { getCurrentLang } from '#/i18n/locale';

/** The background tasks of the app, started in this order once the stored state is back. */
const taskGroups: (() => Generator)[] = [
  configUpdatesSagas,
  broadcastSagas,
  () => appConfigSagas(getCurrentLang),
];

export function* rootSaga() {
  // Beside the store's own state: the last known states of the devices.
  yield spawn(keepDeviceStates);
  yield take(REHYDRATE);
  // Detached: a group that fails takes no other one with it.
  for (const group of taskGroups) yield spawn(group);
}
