import { beforeEach, describe, expect, it, vi } from 'vitest';
import type { SimulatedDevice } from '../../simulated-home/devices/simulatedDevice';
import { HOME_PASSWORD } from '../../simulated-home/wireless/wifiNetworks';
import { cloud, home } from './testing/phonesAtHome';
import {
  firstGenerationLamp,
  lampKinds,
  setUp,
  startSetUpAtHome,
  wifiLamp,
} from './testing/startSetUpAtHome';

// When a lamp has the password of the home network, it needs a while to connect there. The app completes its setup even if
// the user closes the setup in the meantime, or if the app restarts.

beforeEach(() => startSetUpAtHome());

describe('if the user closes the setup,', () => {
  it.each([
    ['a first-generation lamp', firstGenerationLamp],
    ['a newer lamp with its own Wi-Fi', wifiLamp],
  ])('%s is set up even if the phone stays in its Wi-Fi for long', async (_, kind) => {
    setUp.app.setNetwork({ returnsHome: false });
    setUp.onboardingTimeouts.networkChange = 1_000; // how long the app waits for the phone's return
    const lamp = await setUp.findNewLamp(kind);
    await setUp.enterNetwork();
    await setUp.untilStep('WIFI_RECONNECT_TIMEOUT');

    setUp.leave();
    setUp.app.setNetwork({ wifiName: 'Home' });

    await untilSetUp(lamp);
  });

  it.each(lampKinds)(
    '%s that joins slowly is set up even if the user continues with another lamp',
    async (_, kind) => {
      const slowLamp = await setUp.findNewLamp(kind);
      letNextLampJoinHomeAfter(15_000);
      await setUp.enterPasswordUntilTimeout(HOME_PASSWORD);
      setUp.leave();

      const otherLamp = await setUp.findNewLamp(kind);
      letNextLampJoinHomeAfter(1_000);
      await setUp.finish();
      setUp.leave();

      await untilSetUp(slowLamp);
      await untilSetUp(otherLamp);
    },
  );

  /** Sets how many milliseconds a lamp needs to join the home network. Lamps that are already joining aren't affected. */
  function letNextLampJoinHomeAfter(joining: number): void {
    home.wifiNetworks.add({ ssid: 'Home', password: HOME_PASSWORD, level: -48, joining });
  }
});

describe('if the app restarts,', () => {
  it.each(lampKinds)('%s is set up', async (_, kind) => {
    const lamp = await setUp.findNewLamp(kind);
    await sendHomePassword(lamp);

    await restartApp();

    await untilSetUp(lamp);
  });

  it.each([
    ['with its own Wi-Fi', { name: 'Dining lamp', hasBluetooth: false }],
    ['with Bluetooth', { name: 'Sofa lamp', hasBluetooth: true }],
  ])('a reset lamp %s is set up again', async (_, { name, hasBluetooth }) => {
    const lamp = await setUp.findResetLamp(name, { hasBluetooth });
    await sendHomePassword(lamp);

    await restartApp();

    await untilSetUp(lamp);
  });

  // Each setup gives the lamp a new access token. The app can't control the lamp with the old one.
  it('the new access token of a reset lamp isn’t replaced by the old one', async () => {
    const lamp = await setUp.findResetLamp('Dining lamp', { hasBluetooth: false });
    await sendHomePassword(lamp);

    cloud.faults.freeze(); // The cloud stops responding. It still has the old token.
    await restartApp();
    await vi.waitFor(() => expect(setUp.recordOf(lamp)).toMatchObject({ onboardingComplete: true }));
    cloud.faults.thaw(); // Now the cloud responds to the app, with the old token.

    await untilSetUp(lamp);
    expect(setUp.recordOf(lamp)?.accessToken).toBe(lamp.record.accessToken);
  });

  /** Resolves once the lamp has the password of the home network, but isn't connected there yet. */
  async function sendHomePassword(lamp: SimulatedDevice): Promise<void> {
    await setUp.enterNetwork();
    // A lamp turns off its own Wi-Fi as soon as it has the password.
    await vi.waitFor(() => expect(lamp.setUp.isOpen).toBe(false));
  }

  async function restartApp(): Promise<void> {
    await setUp.app.closeApp();
    await setUp.app.reopenApp();
  }
});

/** Waits until a lamp is connected at home, and both the app and the cloud have its current access token. */
async function untilSetUp(lamp: SimulatedDevice): Promise<void> {
  await setUp.app.untilRoute(lamp, 'local');
  const { accessToken } = lamp.record;
  await vi.waitFor(() =>
    expect(setUp.recordOf(lamp)).toMatchObject({ accessToken, onboardingComplete: true }),
  );
  // The cloud has the token once, in the home's settings and in its own list of devices.
  await vi.waitFor(() => {
    const { data, storedAccount } = cloud;
    const stored = storedAccount.settings.devices.filter(
      ({ localDeviceId }) => localDeviceId === lamp.deviceId,
    );
    const registered = data.value.devices.filter(({ deviceId }) => deviceId === lamp.deviceId);
    expect(stored).toEqual([expect.objectContaining({ accessToken })]);
    expect(registered).toEqual([expect.objectContaining({ accessToken })]);
  });
}
