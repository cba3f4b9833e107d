import { spawn, take } from 'redux-saga/effects';
import { authService } from '#/communication/cloud/api/authService';
import { deleteDeviceSagas } from '#/communication/cloud/devices/deleteDeviceSagas';
import { deviceIpSagas } from '#/communication/cloud/devices/deviceIpSagas';
import { syncDataSaga, syncEffectsSaga } from '#/communication/cloud/sync/syncDataSaga';
import { persistDeviceStates } from '#/communication/connections/persistDeviceStates';
import { broadcastSagas } from '#/communication/discovery/broadcastSagas';
import { scheduleConflictSagas } from '#/control/routines/scheduleConflictSagas';
import { accountSagas } from '#/core/account/accountSagas';
import { appConfigSagas } from '#/core/appConfig/appConfigSagas';
import { configUpdatesSagas } from '#/devices/products/deviceConfigSagas';
import { audioLiveStreamSagas } from '#/effects/musicSync/audioLiveStreamSagas';
import { firmwareSagas } from '#/firmware/firmwareSagas';
import { i18n } from '#/i18n/i18n';
import { getCurrentLang } from '#/i18n/locale';
import { stateRestored } from './restoreState';

/** The app's background tasks, started in this order once the stored state has been restored. */
const taskGroups: (() => Generator)[] = [
  configUpdatesSagas,
  deleteDeviceSagas,
  scheduleConflictSagas,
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
  // Doesn't wait for the stored state, because the devices' last known states are stored separately.
  yield spawn(persistDeviceStates);
  yield take(stateRestored);
  // Detached, so that a failing group doesn't stop the others.
  for (const group of taskGroups) yield spawn(group);
}
