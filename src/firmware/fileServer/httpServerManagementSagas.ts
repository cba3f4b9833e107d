import { all, call, takeLatest } from 'redux-saga/effects';
import { accountActions, getAccountToken, loggedInSignal } from '#/core/account/accountSlice';
import { runNowAndOnEach } from '#/core/store/runNowAndOnEach';
import { getState } from '#/core/store/storeAccess';
import { isConnectedToWifi, wifiActions } from '#/devices/wifiSlice';
import { httpServerManager } from './httpServerManager';

/** Runs the file server while the user is logged in and the phone is on Wi-Fi. */
export function* httpServerManagementSagas() {
  httpServerManager.followPhone();
  yield all([
    call(runNowAndOnEach, [loggedInSignal.type, accountActions.logout.type], manageHTTPServerByAuthSaga),
    takeLatest(wifiActions.setNetState, manageHTTPServerByNetworkChangeSaga),
  ]);
}

function* manageHTTPServerByAuthSaga() {
  yield call(getAccountToken(getState()) ? httpServerManager.startServer : httpServerManager.stopServer);
}

function* manageHTTPServerByNetworkChangeSaga() {
  yield call(isConnectedToWifi(getState()) ? httpServerManager.startServer : httpServerManager.stopServer);
}
