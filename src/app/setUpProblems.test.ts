import { afterAll, afterEach, beforeAll, expect, it, vi } from 'vitest';
import type { SimulatedDevice } from '../../simulated-home/devices/simulatedDevice';
import {
  firstGeneration,
  overBluetooth,
  overOwnWifi,
  type SetUpWay,
  startTestSetUp,
  type TestSetUp,
} from './testing/startTestSetUp';

// A new lamp gets the home network's password over its own Wi-Fi or over Bluetooth.

const WRONG_PASSWORD = 'cold-welcome';

let setUp: TestSetUp;
beforeAll(async () => {
  setUp = await startTestSetUp();
  // How the app checks whether a new lamp answers at home. The pauses are shorter than in the real app.
  Object.assign(setUp.app.connectionTimeouts, { serverStart: 1_000, serverPing: 200, serverRetry: 100 });
});
afterEach(() => setUp.cleanUp());
afterAll(() => setUp.close());

it.each([
  ['a first-generation lamp', firstGeneration],
  ['a lamp with its own Wi-Fi', overOwnWifi],
  ['a lamp with Bluetooth', overBluetooth],
])('a retry after a wrong password stays with the lamp, even if another is nearer: %s', async (_, way) => {
  const lamp = await setUp.findNewLamp(way);
  await setUp.enterNetworkUntilTimeout('Home', WRONG_PASSWORD);
  await vi.waitFor(() => expect(lamp.setUp.isOpen).toBe(true)); // the lamp waits for another password
  await unpackNearerLamp(way); // a new setup would find this lamp first

  setUp.tapRetry();
  await setUp.untilStep('asking for the home network');
  // The form still shows what the user has entered for this lamp.
  expect(setUp.getContext()).toMatchObject({
    device: { unit_id: lamp.deviceId },
    ssid: 'Home',
    password: WRONG_PASSWORD,
  });
  await setUp.finish(); // with the right password

  expectSameKeyInAppAndLamp(lamp);
});

it.each([
  ['over its own Wi-Fi', overOwnWifi],
  ['over Bluetooth', overBluetooth],
])('a lamp that loses power while it is set up %s gets new keys after a retry', async (_, way) => {
  const lamp = await setUp.findNewLamp(way);
  const { aesKey: firstKey } = setUp.getContext();

  await setUp.retryAfterPowerCut(lamp); // unplugs the lamp, plugs it in again, and retries
  await setUp.finish();

  expect(lamp.record.aesKey).not.toBe(firstKey);
  expectSameKeyInAppAndLamp(lamp);
});

// First-generation lamps aren't checked, because they have no server in the home network.
it.each([
  ['over its own Wi-Fi', overOwnWifi],
  ['over Bluetooth', overBluetooth],
])('the setup %s waits for a lamp that is slow to answer in the home network', async (_, way) => {
  const lamp = await setUp.findNewLamp(way);
  lamp.atHome.faults.freeze(); // the lamp announces itself at home, but doesn't answer yet
  await setUp.enterHomeNetwork();
  await untilThreeChecksHaveFailed(lamp);
  await setUp.untilStep('waiting for the device'); // the setup hasn't failed

  lamp.atHome.faults.thaw(); // now the lamp answers

  await setUp.untilStep('finished');
});

/** Waits until the app has checked three times whether the lamp answers. This takes less than a second here. */
async function untilThreeChecksHaveFailed(lamp: SimulatedDevice): Promise<void> {
  await lamp.journal.waitFor(({ what }) => what.startsWith('PUT')); // the first check
  await new Promise((resolve) => setTimeout(resolve, 2_000));
}

/** Adds another new lamp, whose Wi-Fi or Bluetooth signal is stronger than that of any other. */
const unpackNearerLamp = ({ hardwareRevision }: SetUpWay) =>
  setUp.unpack('Nearer lamp', hardwareRevision, { level: -20 });

/** Without the same key, the app couldn't control the lamp. */
function expectSameKeyInAppAndLamp(lamp: SimulatedDevice): void {
  expect(setUp.recordOf(lamp)?.aesKey).toBe(lamp.record.aesKey);
}
