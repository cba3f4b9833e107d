import { expect, vi } from 'vitest';
import type { OnboardingServices } from '#/onboarding/onboardingContext';
import type { OnboardingEvents } from '#/onboarding/onboardingEvents';
import type { OnboardingSteps } from '#/onboarding/onboardingSteps';
import type { OnboardingRun } from '#/onboarding/startOnboarding';
import type { SimulatedDevice } from '../../../simulated-home/devices/simulatedDevice';
import { HOME_PASSWORD } from '../../../simulated-home/wireless/wifiNetworks';
import { home, startHome, startPhone } from './phonesAtHome';
import type { TestAppOptions } from './startTestApp';

/** A kind of new lamp. Its hardware revision decides how it is set up. */
export interface LampKind {
  hardwareRevision: string;
  /** Whether the phone's Bluetooth is on. Without it, the app uses the lamp's own Wi-Fi. */
  hasBluetooth: boolean;
}

export const firstGenerationLamp: LampKind = { hardwareRevision: '1', hasBluetooth: false };
export const wifiLamp: LampKind = { hardwareRevision: '2', hasBluetooth: false };
export const bluetoothLamp: LampKind = { hardwareRevision: '3', hasBluetooth: true };

/** Lamps of all kinds, for `it.each`. */
export const lampKinds: [string, LampKind][] = [
  ['a first-generation lamp', firstGenerationLamp],
  ['a newer lamp with its own Wi-Fi', wifiLamp],
  ['a newer lamp with Bluetooth', bluetoothLamp],
];

/** The current setup. Call `startSetUpAtHome` before each test, or once for a file. */
export let setUp: Awaited<ReturnType<typeof createSetUp>>;

type SetUpOptions = Partial<Pick<OnboardingServices, 'showToast'>> & Pick<TestAppOptions, 'times'>;

/**
 * Starts a home and an app that sets up devices, with timeouts that are short enough for a test. Returns a function that
 * closes both.
 */
export async function startSetUpAtHome(options: SetUpOptions = {}): Promise<() => Promise<void>> {
  const endHome = await startHome();
  setUp = await createSetUp(options);
  return endHome;
}

async function createSetUp({ showToast = () => {}, times }: SetUpOptions) {
  const household = new Set(home.devices);
  home.wifiNetworks.add({ ssid: 'Gäste', password: 'for guests', level: -55 });
  home.wifiNetworks.add({ ssid: 'Secret', password: '', level: -50, isHidden: true });
  const app = await startPhone(times);
  const firstStore = app.store;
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

  /** Sends what the user does, as the screen does. */
  const send = (event: OnboardingEvents) => run!.actor.send(event);
  const getStep = () => run!.actor.getSnapshot().value;
  /** Returns everything that the setup has found out so far. */
  const getContext = () => run!.actor.getSnapshot().context;

  /** Waits until the setup is at this step. In the meantime, sends it the current connections, as its screen does. */
  const untilStep = (step: OnboardingSteps): Promise<void> =>
    vi.waitFor(() => {
      send({ type: 'UPDATE_CONNECTIONS', data: app.getConnections() });
      const message = getContext().error?.message ?? '';
      if (getStep() !== step) throw new Error(`${getStep()} instead of ${step}. ${message}`);
    }, 40_000);

  /** Accepts the device that was found, and enters a network: by default, that of the home. */
  async function enterNetwork(ssid = 'Home', password = HOME_PASSWORD): Promise<void> {
    if (getStep() === 'DISPLAY_DEVICE_INFO') send({ type: 'NEXT' });
    await untilStep('WIFI_PROMPT');
    send({ type: 'ENTER_SSID', data: ssid });
    send({ type: 'ENTER_PASSWORD', data: password });
    send({ type: 'SUBMIT' });
  }

  /** Enters a network, and waits until the device has been set up. */
  async function finish(ssid?: string, password?: string): Promise<void> {
    await enterNetwork(ssid, password);
    await untilStep('FINISHED');
  }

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
    if (app.store !== firstStore) throw new Error('After a restart of the app, no setup can be started');
    run = startOnboarding({ ...cloud, ...localRest, showToast });
    send({ type: 'NEXT' });
    await untilStep('DISPLAY_DEVICE_INFO');
    return home.device(getContext().device.unit_id);
  }

  return {
    app,
    onboardingTimeouts,
    unpack,
    find,
    /** Unpacks a new lamp, and runs its setup until the app has found it. */
    async findNewLamp({ hardwareRevision, hasBluetooth }: LampKind) {
      app.setNetwork({ hasBluetooth });
      const lamp = await unpack('New lamp', hardwareRevision);
      expect((await find()).name).toBe(lamp.name);
      return lamp;
    },
    /** Resets a lamp of the home, and runs its new setup until the app has found it. */
    async findResetLamp(name: string, { hasBluetooth }: Pick<LampKind, 'hasBluetooth'>) {
      app.setNetwork({ hasBluetooth });
      const lamp = home.device(name);
      await lamp.reset();
      expect((await find()).name).toBe(name);
      return lamp;
    },
    send,
    getContext,
    untilStep,
    enterNetwork,
    finish,
    /** Enters a password with which the device doesn't join in time. The app waits one second for it, instead of 45. */
    async enterPasswordUntilTimeout(password: string): Promise<void> {
      const { deviceWait } = onboardingTimeouts;
      onboardingTimeouts.deviceWait = 1_000;
      try {
        await enterNetwork('Home', password);
        await untilStep('ERROR_DEVICE_CONNECTION');
      } finally {
        onboardingTimeouts.deviceWait = deviceWait;
      }
    },
    /** Unplugs the device that was found, until its setup has failed. Then the user tries again, and finishes the setup. */
    async finishAfterPowerLoss(device: SimulatedDevice): Promise<void> {
      await device.unplug();
      await enterNetwork();
      await untilStep('ERROR');
      await device.plugIn();
      send({ type: 'RETRY' });
      await untilStep('DISPLAY_DEVICE_INFO');
      await finish();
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
        if (app.getNetwork().wifiName !== 'Home')
          throw new Error('The phone has not returned to the home network');
      });
    },
    /** Returns the device as the app has stored it, or undefined if the app doesn't know it. */
    recordOf: ({ deviceId }: SimulatedDevice) => app.getState().devices[deviceId],
    isInCloud: ({ deviceId }: SimulatedDevice) =>
      home.cloud.data.value.devices.some((device) => device.deviceId === deviceId),
  };
}
