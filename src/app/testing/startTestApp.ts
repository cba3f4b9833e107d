import { expect, vi } from 'vitest';
import type { RestDiscovery } from '#/communication/cloud/handleCloudEvents';
import type { connectionTimeouts } from '#/communication/connectionTimeouts';
import type { TestPhone } from '#/platform/testing/startTestPhone';
import type { SimulatedDevice } from '../../../simulated-home/devices/simulatedDevice';
import { createHomeUser } from './createHomeUser';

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

export type TestApp = Awaited<ReturnType<typeof startTestApp>>;

/**
 * Starts the whole app without its screens, on a phone of its own: the real store with its background tasks, and the
 * live channel to the cloud. Several apps can run at once, because each has its own modules, which `load` returns.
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
  let discover: RestDiscovery = () => {};
  handleCloudEvents(socket, (...search) => discover(...search));
  keepRegistered(socket);
  await restored;

  const { logIn } = await import('#/account/signIn/logIn');
  const { authService } = await import('#/communication/cloud/api/authService');
  const { cloudService } = await import('#/communication/cloud/api/cloudService');
  const { createCloudApi } = await import('#/communication/cloud/api/createCloudApi');
  const { logoutActions } = await import('#/communication/cloud/api/logoutActions');
  const { effectsSync, homeSync } = await import('#/communication/cloud/sync/sharedLists');
  const { useConnectionStore } = await import('#/communication/connections/connectionStore');
  const { useDeviceStateStore } = await import('#/communication/connections/deviceStateStore');
  const { createConnectionManagers } = await import('#/communication/managers/createConnectionManagers');
  const { deviceOperations } = await import('#/control/deviceOperations');
  const { routineCommands } = await import('#/control/routines/routineCommands');
  const { RoutineQueueWorker } = await import('#/control/routines/RoutineQueueWorker');
  const { launchDevices } = await import('../launch/launchDevices');
  const backgroundTasks: { stop(): void }[] = [];

  const connectionOf = useConnectionStore.getState().getConnection;
  /** Waits until the app reaches a device at home ("local") or only through the cloud, or until it is "offline". */
  const untilRoute = ({ deviceId, name }: SimulatedDevice, route: 'local' | 'cloud' | 'offline') =>
    vi.waitFor(() => {
      const { type, status } = connectionOf(deviceId) ?? {};
      expect(status === 'connected' ? type : status, name).toBe(route);
    });

  /** Waits until the app is connected to a device at home, at the device's own address or at another one. */
  const untilLinkedTo = ({ deviceId, address, name }: SimulatedDevice, ipAddress = address) =>
    vi.waitFor(() =>
      expect(connectionOf(deviceId), name).toMatchObject({ type: 'local', status: 'connected', ipAddress }),
    );

  /** Returns which data may still change, here or in the cloud, because of something that is in flight or due. */
  const getUnsynced = () =>
    Object.entries({ home: homeSync, effects: effectsSync }).flatMap(([name, sync]) =>
      sync.isQuiet() ? [] : name,
    );

  return {
    ...(await createHomeUser()),
    /** What the phone has stored. */
    folder: phone.folder,
    /** The phone's own loopback address, to which devices connect. */
    address: phone.address,
    getNetwork: () => phone.network,
    setNetwork: phone.setNetwork,
    store,
    socket,
    /**
     * Imports a module of this app: `await app.load(() => import('#/…'))`. Throws if another app was started later, because
     * `import()` then returns that app's modules.
     */
    async load<Module>(importModule: () => Promise<Module>): Promise<Module> {
      const latest = await import('#/app/store');
      if (latest.store !== store) throw new Error('Load this module before you start another app');
      return importModule();
    },
    cloudService,
    /** How long the running app waits for devices and the cloud. After a restart, only the option `times` counts. */
    connectionTimeouts,
    routineCommands,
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

    /** What the controls of devices call. */
    deviceOperations,
    stateOf: (localDeviceId: string) => useDeviceStateStore.getState().deviceState[localDeviceId],
    connectionOf,
    getConnections: useConnectionStore.getState().getConnections,
    untilRoute,
    untilLinkedTo,
    /** Ends a device's links at home, and waits until the app uses the cloud instead. */
    async cutOffAtHome(device: SimulatedDevice): Promise<void> {
      await device.atHome.unplug();
      deviceOperations.fetchState(device.deviceId); // the app only notices this when it sends something
      await untilRoute(device, 'cloud');
    },
    /** Sends a change to a device, on its current route. */
    send: ({ deviceId }: SimulatedDevice, change: object) =>
      connectionOf(deviceId)!.client!.send({ type: 'request', ...change }),

    /** Logs in as the login screen does. Resolves once the home has been read, or can't be read. */
    async logIn(credentials: { email: string; password: string }): Promise<void> {
      const api = {
        profileLogin: authService.login,
        getSettingsFromCloud: (token = '') => cloudService.syncDataFromCloud(token),
        profileGet: (token = '') => authService.profile(token),
      };
      await logIn(
        credentials,
        api,
        async () => {},
        () => true,
      );
      await vi.waitFor(() => {
        if (store.getState().account.isLoading) throw new Error('The login is still in progress');
      });
    },
    /** Logs out at once, without saving anything or waiting for the cloud. */
    logOut(leaving?: { discardsHome: boolean }): void {
      useConnectionStore.getState().setAllConnections({});
      logoutActions(leaving).forEach(store.dispatch);
    },

    getUnsynced,

    /** Closes the app as the phone does, after sending it to the background. */
    async closeApp(): Promise<void> {
      for (const task of backgroundTasks.splice(0)) task.stop();
      sendToBackground();
      await new Promise((resolve) => setTimeout(resolve, 100));
      socket.disconnect();
      await phone.close();
    },
  };
}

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
