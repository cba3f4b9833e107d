import { vi } from 'vitest';
import type { store as appStore } from '#/app/store';
import type { RestDiscovery } from '#/communication/cloud/handleCloudEvents';
import type { connectionTimeouts } from '#/communication/connectionTimeouts';
import type { TestPhone } from '#/platform/testing/startTestPhone';
import { openEditors } from './openEditors';

export interface TestAppOptions {
  /** The URL of the cloud that the app was built for. */
  cloudUrl: string;
  /** The data folder of an earlier run, which this run continues. */
  folder?: string;
  /** The control address of the simulated home (`home.controlUrl`). */
  homeUrl?: string;
  /** The cloud's certificate, for files that are loaded over TLS. */
  trusted?: string;
  /** Overrides how long the app waits for devices and the cloud. */
  times?: Partial<typeof connectionTimeouts>;
}

/**
 * Starts the whole app without its screens, on a phone of its own: the real store with its background tasks, and the
 * live channel to the cloud. Several apps can run at once, because each has its own modules.
 */
export async function startTestApp({ cloudUrl, folder, homeUrl, trusted, times }: TestAppOptions) {
  vi.resetModules();
  mockBuildSettings(cloudUrl);
  const sendToBackground = mockAppState();

  const { startTestPhone } = await import('#/platform/testing/startTestPhone');
  const phone: TestPhone = await startTestPhone({ ...(folder && { folder }), home: homeUrl, trusted });
  const { connectionTimeouts } = await import('#/communication/connectionTimeouts');
  Object.assign(connectionTimeouts, times);
  const { store, restored } = await import('#/app/store');
  const { socket } = await import('#/communication/cloud/socket/socket');
  const { handleCloudEvents } = await import('#/communication/cloud/handleCloudEvents');
  const { keepRegistered } = await import('#/communication/cloud/socket/keepRegistered');
  const account = await import('#/core/account/accountSlice');
  const { cloudService } = await import('#/communication/cloud/api/cloudService');
  const { authService } = await import('#/communication/cloud/api/authService');
  let discover: RestDiscovery = () => {};
  handleCloudEvents(socket, (...search) => discover(...search));
  keepRegistered(socket);
  await restored;

  const recordsAndActions = await loadRecordsAndActions();
  const { createConnectionManagers } = await import('#/communication/managers/createConnectionManagers');
  const { createCloudApi } = await import('#/communication/cloud/api/createCloudApi');
  const { logoutActions } = await import('#/communication/cloud/api/logoutActions');
  const { useConnectionStore } = await import('#/communication/connections/connectionStore');
  const { useDeviceStateStore } = await import('#/communication/connections/deviceStateStore');
  const { RoutineQueueWorker } = await import('#/control/routines/RoutineQueueWorker');
  const { launchDevices } = await import('../launch/launchDevices');
  const backgroundTasks: { stop(): void }[] = [];

  return {
    phone,
    connectionTimeouts,
    connectionOf: useConnectionStore.getState().getConnection,
    getConnections: useConnectionStore.getState().getConnections,
    stateOf: (localDeviceId: string) => useDeviceStateStore.getState().deviceState[localDeviceId],
    /** Connects to the devices, as the providers around the screens do. */
    connectDevices() {
      const readAccountToken = () => store.getState().account.accountToken;
      const managers = createConnectionManagers({
        cloudApi: () =>
          createCloudApi({ boundToken: '', readAccountToken, show: () => {}, handleLogout: () => {} }),
        channel: socket,
        showToast: () => {},
      });
      discover = managers.localRest.runRestConnectionDiscoveryInterval;
      backgroundTasks.push(
        new RoutineQueueWorker(),
        { stop: managers.start() },
        { stop: launchDevices(managers.cloud) },
      );
      return managers;
    },
    store,
    socket,
    ...account,
    ...recordsAndActions,
    ...(await openSync(store)),
    ...(await openEditors()),
    cloudService,
    authService,
    /** Logs in as the login screen does. */
    async logIn(credentials: { email: string; password: string }): Promise<void> {
      const { setLoading, setAccountToken, updateProfile } = account.accountActions;
      const { accountToken } = await authService.login(credentials);
      await cloudService.syncDataFromCloud(accountToken);
      const profile = await authService.profile(accountToken);
      store.dispatch(setLoading(true));
      store.dispatch(setAccountToken(accountToken));
      store.dispatch(updateProfile(profile));
      store.dispatch(account.loggedInSignal());
      await vi.waitFor(() => {
        if (store.getState().account.isLoading) throw new Error('The login is still in progress');
      });
    },
    /** Logs out at once, without saving anything or waiting for the cloud. */
    logOut(leaving?: { discardsHome: boolean }): void {
      useConnectionStore.getState().setAllConnections({});
      logoutActions(leaving).forEach(store.dispatch);
    },
    /** Closes the app as the phone does, after sending it to the background. */
    async close(): Promise<void> {
      for (const task of backgroundTasks.splice(0)) task.stop();
      sendToBackground();
      await new Promise((resolve) => setTimeout(resolve, 100));
      socket.disconnect();
      await phone.close();
    },
  };
}

export type TestApp = Awaited<ReturnType<typeof startTestApp>>;

/** Makes the app believe that it was built for this cloud. */
function mockBuildSettings(cloudUrl: string): void {
  const settings: Record<string, string> = {
    ENVIRONMENT: 'production',
    API_URL_PRODUCTION: cloudUrl,
    WEBSOCKET_URL_PRODUCTION: cloudUrl,
    TRANSLATIONS_URL_PRODUCTION: cloudUrl,
    ASSETS_URL_PRODUCTION: cloudUrl,
    MQTT_HOST_PRODUCTION: new URL(cloudUrl).hostname,
    ACCESS_POINT_PWD: '90731528',
    PROOF_OF_POSSESSION: 'mofu7305',
  };
  vi.doMock('#/platform/buildSettings', () => ({ getBuildSetting: (key: string) => settings[key] }));
}

/** Keeps the app in the foreground. Returns a function that sends it to the background. */
function mockAppState(): () => void {
  const listeners: ((state: 'background') => unknown)[] = [];
  vi.doMock('#/platform/appState', () => ({
    getAppState: () => 'active',
    onAppStateChange(listener: () => void) {
      listeners.push(listener);
      return () => {};
    },
  }));
  return () => {
    for (const notify of listeners) notify('background');
  };
}

/** Imports what tests need to read and change the home, from the modules of the latest test app. */
async function loadRecordsAndActions() {
  const rooms = await import('#/devices/roomsSlice');
  const devices = await import('#/devices/devicesSlice');
  const { connectionActions } = await import('#/devices/connectionsSlice');
  const { deviceGroupActions } = await import('#/devices/deviceGroupsSlice');
  const { automationActions } = await import('#/devices/schedules/automationsSlice');
  const { routineActions } = await import('#/devices/schedules/routinesSlice');
  const { timerActions } = await import('#/devices/schedules/timersSlice');
  const { wifiActions } = await import('#/devices/wifiSlice');
  const { musicSyncActions } = await import('#/devices/effects/musicSyncSlice');
  const { clientActions } = await import('#/communication/clientSlice');
  const { AirPuvraFilterStatusService: filterService } = await import(
    '#/communication/cloud/api/airPuvraFilterStatusService'
  );
  const { fetchDeviceConfig } = await import('#/devices/products/fetchDeviceConfig');
  const { isRefusedLogin } = await import('#/communication/cloud/api/refusedLogin');
  const { routineCommands } = await import('#/control/routines/routineCommands');
  const { startTimer, stopTimer, endTimer } = await import('#/schedules/timers/runTimer');
  // The steps of a setup that change the home.
  const { forgetFormerDevice } = await import('#/onboarding/steps/forgetFormerDevice');
  const { createKeys } = await import('#/onboarding/steps/commonSteps');
  const { saveDevice } = await import('#/onboarding/saveDevice');
  return {
    ...rooms,
    ...devices,
    connectionActions,
    deviceGroupActions,
    automationActions,
    routineActions,
    timerActions,
    wifiActions,
    musicSyncActions,
    clientActions,
    filterService,
    fetchDeviceConfig,
    isRefusedLogin,
    routineCommands,
    startTimer,
    stopTimer,
    endTimer,
    forgetFormerDevice,
    createKeys,
    saveDevice,
  };
}

/**
 * Returns what tests use of the sync between a phone, the cloud and the other phones. Tests don't depend on any other
 * internals of the sync.
 */
async function openSync({ getState, dispatch }: typeof appStore) {
  const { findFreeNumber } = await import('#/communication/cloud/sync/freeNumbers');
  const { syncedListNames } = await import('#/communication/cloud/document/homeLists');
  const { registerDevice } = await import('#/communication/cloud/registerDevice');
  const { hasUnsavedChanges } = await import('#/communication/cloud/sync/settingsSyncSlice');
  const { effectsSync, homeSync } = await import('#/communication/cloud/sync/sharedLists');
  const signals = await import('#/communication/cloud/sync/syncSignals');
  const { restoreHomeClock } = await import('#/core/cloudTime');
  return {
    findFreeNumber,
    /** Registers a device in the cloud, which gives it an id. */
    registerDevice,
    /** Whether the cloud still lacks some of the user's changes. */
    hasUnsavedChanges: () => hasUnsavedChanges(getState(), syncedListNames),
    /** Whether the cloud and this phone are in sync, and nothing in flight could change that. */
    isQuiet: () => homeSync.isQuiet() && effectsSync.isQuiet(),
    /** Resolves once the phone has read the home from the cloud. */
    untilRead: () => homeSync.untilRead(),
    /** Requests the home from the cloud, as after a start. */
    readHome: () => void dispatch(signals.syncDataFromCloudSignal()),
    /** Requests the home and the effects, as after the live channel has reconnected. */
    readEverything: () => void dispatch(signals.channelOpenSignal()),
    /** Makes the phone believe that it is this much earlier in the cloud, until the cloud responds again. */
    setCloudTimeBack: (milliseconds: number) =>
      void restoreHomeClock({ ahead: milliseconds, heardAt: Date.now() }),
  };
}
