import { spawn, take } from 'redux-saga/effects';
import { authService } from '#/communication/cloud/api/authService';
import { deleteDeviceSagas } from '#/communication/cloud/devices/deleteDeviceSagas';
import { deviceIpSagas } from '#/communication/cloud/devices/deviceIpSagas';
import { syncDataSaga, syncEffectsSaga } from '#/communication/cloud/sync/syncDataSaga';
import { keepDeviceStates } from '#/communication/connections/keepDeviceStates';
import { broadcastSagas } from '#/communication/discovery/broadcastSagas';
import { movedSchedulesSagas } from '#/control/routines/movedSchedulesSagas';
import { accountSagas } from '#/core/account/accountSagas';
import { appConfigSagas } from '#/core/appConfig/appConfigSagas';
import { configUpdatesSagas } from '#/devices/products/deviceConfigSagas';
import { audioLiveStreamSagas } from '#/effects/musicSync/audioLiveStreamSagas';
import { firmwareSagas } from '#/firmware/firmwareSagas';
import { i18n } from '#/i18n/i18n';
import { getCurrentLang } from '#/i18n/locale';
import { stateRestored } from './restoreState';

/** The background tasks of the app, started in this order once the stored state is back. */
const taskGroups: (() => Generator)[] = [
  configUpdatesSagas,
  deleteDeviceSagas,
  movedSchedulesSagas,
  syncDataSaga,
  broadcastSagas,
  audioLiveStreamSagas,
  () => accountSagas({ ...authService, currentLanguage: () => i18n.language }),
  () => appConfigSagas(getCurrentLang),
  syncEffectsSaga,
  deviceIpSagas,
  firmwareSagas,
];

export function* rootSaga() {
  // Beside the store's own state: the last known states of the devices.
  yield spawn(keepDeviceStates);
  yield take(stateRestored);
  // Detached: a group that fails takes no other one with it.
  for (const group of taskGroups) yield spawn(group);
}
