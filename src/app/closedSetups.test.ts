import { afterEach, beforeEach, it } from 'vitest';
import { HOME_PASSWORD } from '../../simulated-home/wireless/wifiNetworks';
import {
  bluetoothLamp,
  firstGenerationLamp,
  startTestSetUp,
  type TestSetUp,
  wifiLamp,
} from './testing/startTestSetUp';

// When a new lamp has the password of the home network, its setup is completed even if the user closes it.

let setUp: TestSetUp;
beforeEach(async () => {
  setUp = await startTestSetUp();
});
afterEach(() => setUp.close());

it.each([
  ['of the first generation', firstGenerationLamp],
  ['with its own Wi-Fi', wifiLamp],
])('a lamp %s is set up even if the phone stays in its Wi-Fi for long', async (_, kind) => {
  const { phone } = setUp.app;
  phone.setNetwork({ returnsHome: false });
  setUp.onboardingTimeouts.networkChange = 1_000; // how long the app waits for the phone's return
  const lamp = await setUp.findNewLamp(kind);
  await setUp.enterHomeNetwork();
  await setUp.untilStep('stuck in the device’s Wi-Fi');

  setUp.leave();
  phone.setNetwork({ wifiName: 'Home' });

  await setUp.untilSetUp(lamp);
});

it.each([
  ['of the first generation', firstGenerationLamp],
  ['with its own Wi-Fi', wifiLamp],
  ['with Bluetooth', bluetoothLamp],
])('a slow lamp %s is set up even if the user continues with another lamp', async (_, kind) => {
  const slowLamp = await setUp.findNewLamp(kind);
  letNextLampJoinHomeAfter(15_000);
  await setUp.enterNetworkUntilTimeout('Home', HOME_PASSWORD);
  setUp.leave();

  const otherLamp = await setUp.findNewLamp(kind);
  letNextLampJoinHomeAfter(1_000);
  await setUp.finish();
  setUp.leave();

  await setUp.untilSetUp(slowLamp);
  await setUp.untilSetUp(otherLamp);
});

/** Sets how many milliseconds a lamp needs to join the home network. Lamps that are already joining aren't affected. */
function letNextLampJoinHomeAfter(joining: number): void {
  setUp.home.wifiNetworks.add({ ssid: 'Home', password: HOME_PASSWORD, level: -48, joining });
}
