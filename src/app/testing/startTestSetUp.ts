import { join } from 'node:path';
import { expect, vi } from 'vitest';
import type { OnboardingServices } from '#/onboarding/onboardingContext';
import type { OnboardingRun } from '#/onboarding/startOnboarding';
import { operateSetup, type PlainStep } from '#/onboarding/testing/operateSetup';
import type { SimulatedDevice } from '../../../simulated-home/devices/simulatedDevice';
import { startTestHome } from '../../../simulated-home/testing/startTestHome';
import { HOME_PASSWORD } from '../../../simulated-home/wireless/wifiNetworks';
import { type AppAtHome, startAppAtHome } from './startAppAtHome';
import { startTestApp, type TestApp } from './startTestApp';

/** A kind of new lamp. Its hardware revision decides how it is set up. */
export interface LampKind {
  hardwareRevision: string;
  /** Whether the phone's Bluetooth is on. Without it, the app uses the lamp's own Wi-Fi. */
  hasBluetooth: boolean;
}

export const firstGenerationLamp: LampKind = { hardwareRevision: '1', hasBluetooth: false };
export const wifiLamp: LampKind = { hardwareRevision: '2', hasBluetooth: false };
export const bluetoothLamp: LampKind = { hardwareRevision: '3', hasBluetooth: true };

/** Starts a home and an app that sets up devices, with timeouts that are short enough for a test. */
export async function startTestSetUp({
  showToast = () => {},
}: Partial<Pick<OnboardingServices, 'showToast'>> = {}) {
  const home = await startTestHome();
  const folder = join(home.folder, 'phone');
  const household = new Set(home.devices);
  home.wifiNetworks.add({ ssid: 'Gäste', password: 'for guests', level: -55 });
  home.wifiNetworks.add({ ssid: 'Secret', password: '', level: -50, isHidden: true });
  const app = await startTestApp({ cloudUrl: home.cloud.url, homeUrl: home.controlUrl, folder });
  let openApp: TestApp = app;
  await app.logIn(home.cloud.demoAccount);
  const { cloud, localRest } = app.connectDevices();

  const { openStorage } = await import('#/platform/storage');
  await openStorage('permissions').setItem('location', 'granted');
  const { onboardingTimeouts } = await import('#/onboarding/onboardingTimeouts');
  Object.assign(onboardingTimeouts, {
    beforeAttempt: 100,
    networkCheck: 100,
    networkStart: 500,
    searchPause: 100,
    serverPause: 300,
  });
  const { startOnboarding } = await import('#/onboarding/startOnboarding');
  let run: OnboardingRun | undefined;

  const user = operateSetup(() => run!);

  /** Waits until the setup is at this step. In the meantime, sends it the current connections, as its screen does. */
  const untilStep = (step: PlainStep): Promise<void> =>
    vi.waitFor(() => {
      user.send({ type: 'UPDATE_CONNECTIONS', data: app.getConnections() });
      user.checkStep(step);
    }, 40_000);

  /** Accepts the device that was found, and enters this network. */
  async function enterNetwork(ssid: string, password: string): Promise<void> {
    if (user.getStep() === 'device found') user.tapNext();
    await untilStep('asking for the home network');
    user.submitNetwork(ssid, password);
  }

  const enterHomeNetwork = () => enterNetwork('Home', HOME_PASSWORD);

  let unpackedDevices = 0;

  /** Adds a new device that is waiting to be set up. `level` is the signal strength of its own Wi-Fi, in dBm. */
  const unpack = (
    name: string,
    hardwareRevision: string,
    { productId = '@tovra.lighting.cw-ww.e27', level = -60 } = {},
  ): Promise<SimulatedDevice> =>
    home.unpack({
      // The simulated home derives a device's id from its name.
      name: `${name} ${++unpackedDevices}`,
      productId,
      hardwareRevision,
      firmwareVersion: 'V1.1.1.700',
      level,
    });

  /** Runs the setup from the first search to the found device, and returns the device. */
  async function find(): Promise<SimulatedDevice> {
    run = startOnboarding({ ...cloud, ...localRest, showToast });
    user.tapNext();
    await untilStep('device found');
    return home.device(user.getContext().device.unit_id);
  }

  return {
    home,
    app,
    onboardingTimeouts,
    unpack,
    find,
    /** Finds the nearest new device by its own Wi-Fi network, as the app does if Bluetooth is off. */
    findOverWifi(): Promise<SimulatedDevice> {
      app.phone.setNetwork({ hasBluetooth: false });
      return find();
    },
    /** Unpacks a new lamp, and runs its setup until the app has found it. */
    async findNewLamp({ hardwareRevision, hasBluetooth }: LampKind) {
      app.phone.setNetwork({ hasBluetooth });
      const lamp = await unpack('New lamp', hardwareRevision);
      expect((await find()).name).toBe(lamp.name);
      return lamp;
    },
    /** Resets a lamp of the home, and runs its new setup until the app has found it. */
    async findResetLamp(name: string, { hasBluetooth }: Pick<LampKind, 'hasBluetooth'>) {
      app.phone.setNetwork({ hasBluetooth });
      const lamp = home.device(name);
      await lamp.reset();
      expect((await find()).name).toBe(name);
      return lamp;
    },
    ...user,
    untilStep,
    enterNetwork,
    enterHomeNetwork,
    /** Enters the home network. Resolves once the lamp has its password, but isn't connected there yet. */
    async sendHomePassword(lamp: SimulatedDevice): Promise<void> {
      await enterHomeNetwork();
      // A lamp turns off its own Wi-Fi as soon as it has the password.
      await vi.waitFor(() => expect(lamp.setUp.isOpen).toBe(false));
    },
    /** Enters the home network, and waits until the device has been set up. */
    async finish(): Promise<void> {
      await enterHomeNetwork();
      await untilStep('finished');
    },
    /** Enters a network that the device doesn't join in time. The app waits one second for it, instead of 45. */
    async enterNetworkUntilTimeout(ssid: string, password: string): Promise<void> {
      const { deviceWait } = onboardingTimeouts;
      onboardingTimeouts.deviceWait = 1_000;
      await enterNetwork(ssid, password);
      await untilStep('timeout');
      onboardingTimeouts.deviceWait = deviceWait;
    },
    /** Presses "Cancel setup", which also closes the setup. */
    cancel(): void {
      run?.cancel();
      run?.end();
    },
    /** Closes the setup. */
    leave: () => run?.end(),
    /** Ends the setup, and unplugs all devices that the next setup could find, even if they are still restarting. */
    async cleanUp(): Promise<void> {
      run?.end();
      for (const device of home.devices)
        if (!household.has(device) || !device.connected) await device.unplug();
      await vi.waitFor(() => {
        if (app.phone.network.wifiName !== 'Home')
          throw new Error('The phone has not returned to the home network');
      });
    },
    /** Returns the device as the app has stored it, or undefined if the app doesn't know it. */
    recordOf: ({ deviceId }: SimulatedDevice) => app.store.getState().devices[deviceId],
    isInCloud: ({ deviceId }: SimulatedDevice) =>
      home.cloud.data.value.devices.some((device) => device.deviceId === deviceId),
    /** Waits until a device is connected at home, and both the app and the cloud have its current access token. */
    async untilSetUp({ deviceId, record }: SimulatedDevice): Promise<void> {
      await vi.waitFor(() =>
        expect(openApp.connectionOf(deviceId)).toMatchObject({ type: 'local', status: 'connected' }),
      );
      const { accessToken } = record;
      await vi.waitFor(() =>
        expect(openApp.store.getState().devices[deviceId]).toMatchObject({
          accessToken,
          onboardingComplete: true,
        }),
      );
      // The cloud has the token once, in the home's settings and in its own list of devices.
      await vi.waitFor(() => {
        const { data, storedAccount } = home.cloud;
        const stored = storedAccount.settings.devices.filter(
          ({ localDeviceId }) => localDeviceId === deviceId,
        );
        const registered = data.value.devices.filter((device) => device.deviceId === deviceId);
        expect(stored).toEqual([expect.objectContaining({ accessToken })]);
        expect(registered).toEqual([expect.objectContaining({ accessToken })]);
      });
    },
    /** Waits until the app has finished its part of the setup, even if the cloud doesn't know the device yet. */
    untilFinishedInApp: ({ deviceId }: SimulatedDevice): Promise<void> =>
      vi.waitFor(() =>
        expect(openApp.store.getState().devices[deviceId]).toMatchObject({ onboardingComplete: true }),
      ),
    /** Returns the access token with which the app controls a device. */
    tokenInApp: ({ deviceId }: SimulatedDevice) => openApp.store.getState().devices[deviceId]!.accessToken,
    /** Closes the app, even if it is setting up a device, and starts it again. */
    async restartApp(): Promise<AppAtHome> {
      await app.close();
      const restartedApp = await startAppAtHome(home, { folder });
      openApp = restartedApp;
      return restartedApp;
    },
    async close(): Promise<void> {
      await openApp.close();
      await home.close();
    },
  };
}

export type TestSetUp = Awaited<ReturnType<typeof startTestSetUp>>;
