import { vi } from 'vitest';
import type { OnboardingContext, OnboardingServices } from '#/onboarding/onboardingContext';
import type { OnboardingEvents } from '#/onboarding/onboardingEvents';
import type { OnboardingSteps } from '#/onboarding/onboardingSteps';
import type { OnboardingRun } from '#/onboarding/startOnboarding';
import { HOME_PASSWORD } from '../../../simulated-home/air/air';
import type { SimulatedDevice } from '../../../simulated-home/devices/simulatedDevice';
import { startTestHome } from '../../../simulated-home/testing/startTestHome';
import { startTestApp } from './startTestApp';

interface TestSetUpOptions extends Partial<Pick<OnboardingServices, 'showToast'>> {
  /** Where the app leaves its data, for a next start. */
  folder?: string;
}

/** A user at home who sets up devices. The run waits for nothing longer than a test needs. */
export async function startTestSetUp({ showToast = () => {}, folder }: TestSetUpOptions = {}) {
  const home = await startTestHome();
  const household = new Set(home.devices);
  home.air.add({ ssid: 'Gäste', password: 'for guests', level: -55 });
  home.air.add({ ssid: 'Secret', password: '', level: -50, isHidden: true });
  const app = await startTestApp({ cloudUrl: home.cloud.url, homeUrl: home.controlUrl, folder });
  await app.logIn(home.cloud.demoAccount);
  const { cloud, localRest } = app.connectDevices();

  const { openStorage } = await import('#/platform/storage');
  await openStorage('permissions').setItem('location', 'granted');
  const { onboardingTimes } = await import('#/onboarding/onboardingTimes');
  Object.assign(onboardingTimes, {
    beforeAttempt: 100,
    networkCheck: 100,
    networkStart: 500,
    deviceCalls: 100,
    serverPause: 300,
  });
  const { startOnboarding } = await import('#/onboarding/startOnboarding');
  let run: OnboardingRun | undefined;

  const say = (event: OnboardingEvents): void => run?.actor.send(event);
  const known = (): OnboardingContext => run!.actor.getSnapshot().context;

  /** As the screen does it: the run hears of the connections until it is there. */
  const reach = (wanted: OnboardingSteps): Promise<void> =>
    vi.waitFor(() => {
      say({ type: 'UPDATE_CONNECTIONS', data: app.getConnections() });
      const { value, context } = run!.actor.getSnapshot();
      if (value !== wanted) throw new Error(`${value} instead of ${wanted}. ${context.error?.message}`);
    }, 40_000);

  async function enterNetwork(ssid: string, password: string): Promise<void> {
    if (run?.actor.getSnapshot().value === 'DISPLAY_DEVICE_INFO') say({ type: 'NEXT' });
    await reach('WIFI_PROMPT');
    say({ type: 'ENTER_SSID', data: ssid });
    say({ type: 'ENTER_PASSWORD', data: password });
    say({ type: 'SUBMIT' });
  }

  return {
    home,
    app,
    onboardingTimes,
    unpack: (
      name: string,
      hardwareRevision: string,
      { productId = '@tovra.lighting.cw-ww.e27', level = -60 } = {},
    ) => home.unpack({ name, productId, hardwareRevision, firmwareVersion: 'V1.1.1.700', level }),
    /** From the first search to the found device. */
    async find(): Promise<SimulatedDevice> {
      run = startOnboarding({ ...cloud, ...localRest, showToast });
      say({ type: 'NEXT' });
      await reach('DISPLAY_DEVICE_INFO');
      return home.device(known().device.unit_id);
    },
    say,
    known,
    reach,
    enterNetwork,
    goHome: () => enterNetwork('Home', HOME_PASSWORD),
    cancel: () => run?.cancel(),
    /** The screen closes, by whichever key. */
    leave: () => run?.end(),
    /** Ends the run, and takes away every device that the next one would find, now or in some seconds. */
    async tidy(): Promise<void> {
      run?.end();
      for (const device of home.devices)
        if (!household.has(device) || !device.connected) await device.unplug();
      await vi.waitFor(() => {
        if (app.phone.network.wifiName !== 'Home') throw new Error('The phone has not come home');
      });
    },
    recordOf: ({ deviceId }: SimulatedDevice) => app.store.getState().devices[deviceId],
    async close(): Promise<void> {
      await app.close();
      await home.close();
    },
  };
}

export type TestSetUp = Awaited<ReturnType<typeof startTestSetUp>>;
