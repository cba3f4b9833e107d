/*
 * Runs the app's connection layer in a page without screens: it builds a store, logs in to the
 * cloud, loads the account's devices into the store and then starts the connection managers. The
 * order matters, because each step uses what the one before has stored or returned.
 * `connectDevices` resolves once the managers are started, not when the devices are connected, so
 * a caller has to follow the progress with `connectionStates`.
 */
import { combineReducers, configureStore } from '@reduxjs/toolkit';
import createSagaMiddleware from 'redux-saga';
import { clientSlice } from '../../src/communication/clientSlice';
import { authService } from '../../src/communication/cloud/api/authService';
import { cloudService } from '../../src/communication/cloud/api/cloudService';
import { createCloudApi } from '../../src/communication/cloud/api/createCloudApi';
import { handleCloudEvents } from '../../src/communication/cloud/handleCloudEvents';
import { keepRegistered } from '../../src/communication/cloud/socket/keepRegistered';
import { socket } from '../../src/communication/cloud/socket/socket';
import { settingsSyncSlice } from '../../src/communication/cloud/sync/settingsSyncSlice';
import { useConnectionStore } from '../../src/communication/connections/connectionStore';
import { broadcastSagas } from '../../src/communication/discovery/broadcastSagas';
import { createConnectionManagers } from '../../src/communication/managers/createConnectionManagers';
import { accountActions, accountSlice } from '../../src/core/account/accountSlice';
import { appSlice } from '../../src/core/appSlice';
import { provideStore } from '../../src/core/store/storeAccess';
import { connectionsSlice } from '../../src/devices/connectionsSlice';
import { deviceActions, devicesSlice } from '../../src/devices/devicesSlice';
import { wifiActions, wifiSlice } from '../../src/devices/wifiSlice';

/** The page's part of the endurance measurement: the app's whole connection layer, without its screens. */
export const devicesPage = {
  async connectDevices(credentials: { email: string; password: string }): Promise<void> {
    console.log = () => {}; // logged values would stay in the browser's memory
    const sagas = createSagaMiddleware();
    const store = configureStore({
      reducer: combineReducers({
        account: accountSlice.reducer,
        app: appSlice.reducer,
        client: clientSlice.reducer,
        connections: connectionsSlice.reducer,
        devices: devicesSlice.reducer,
        settingsSync: settingsSyncSlice.reducer,
        wifi: wifiSlice.reducer,
      }),
      // Toolkit's development checks would walk through the state on every action, which would add
      // work and memory that don't belong to the connection layer.
      middleware: (defaults) => defaults({ serializableCheck: false, immutableCheck: false }).concat(sagas),
    });
    // The cast switches off type checking here, so the compiler won't report a slice that code
    // using the shared store needs but this reducer lacks.
    provideStore(store as never);
    sagas.run(broadcastSagas);

    const { accountToken } = await authService.login(credentials);
    store.dispatch(accountActions.setAccountToken(accountToken));
    store.dispatch(accountActions.updateProfile(await authService.profile(accountToken)));
    store.dispatch(wifiActions.setWifiSsid('Home'));
    // An account without a device list adds nothing, and the connections are started all the same.
    for (const device of (await cloudService.syncDataFromCloud(accountToken)).devices ?? [])
      store.dispatch(deviceActions.addDevice(device));

    // Reads the token from the store at each call instead of keeping a copy, so a token that is
    // replaced later is used from then on.
    const readAccountToken = () => store.getState().account.accountToken;
    const { cloud, localRest, start } = createConnectionManagers({
      cloudApi: () =>
        createCloudApi({ boundToken: '', readAccountToken, show: () => {}, handleLogout: () => {} }),
      channel: socket,
      showToast: () => {},
    });
    // The socket's handlers are set up before `start`, so that they are in place when the managers
    // begin to work.
    handleCloudEvents(socket, localRest.runRestConnectionDiscoveryInterval);
    keepRegistered(socket);
    start();
    // The first of these calls comes after seven seconds, and they go on until the page is closed.
    setInterval(() => void cloud.initiateCloudConnections(), 7_000);
  },

  /** Returns the type and status of each connection, such as "local connected", by local device id. */
  connectionStates: (): Record<string, string> =>
    Object.fromEntries(
      Object.values(useConnectionStore.getState().connections).map(({ localDeviceId, type, status }) => [
        localDeviceId,
        `${type} ${status}`,
      ]),
    ),
};
