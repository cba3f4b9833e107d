import { afterAll, afterEach, beforeAll, expect, it, vi } from 'vitest';
import type { SimulatedDevice } from '../../simulated-home/devices/simulatedDevice';
import {
  bluetoothLamp,
  firstGenerationLamp,
  startTestSetUp,
  type TestSetUp,
  wifiLamp,
} from './testing/startTestSetUp';

let setUp: TestSetUp;
beforeAll(async () => {
  setUp = await startTestSetUp();
  // How the app checks whether a new lamp answers at home. The pauses are shorter than in the real app.
  Object.assign(setUp.app.connectionTimeouts, { serverStart: 1_000, serverPing: 200, serverRetry: 100 });
});
afterEach(() => setUp.cleanUp());
afterAll(() => setUp.close());

/** Without the same key, the app couldn't control the lamp. */
function expectSameKeyInAppAndLamp(lamp: SimulatedDevice): void {
  expect(setUp.recordOf(lamp)?.aesKey).toBe(lamp.record.aesKey);
}

it.each([
  ['a first-generation lamp', firstGenerationLamp],
  ['a lamp with its own Wi-Fi', wifiLamp],
  ['a lamp with Bluetooth', bluetoothLamp],
])('after a wrong password for %s, a retry sets up the same lamp, not a nearer one', async (_, kind) => {
  const lamp = await setUp.findNewLamp(kind);
  await setUp.enterNetworkUntilTimeout('Home', 'wrong-password');
  await vi.waitFor(() => expect(lamp.setUp.isOpen).toBe(true)); // the lamp waits for another password
  await setUp.unpack('Nearer lamp', kind.hardwareRevision, { level: -20 });

  setUp.tapRetry();
  await setUp.untilStep('asking for the home network');
  expect(setUp.getContext()).toMatchObject({ ssid: 'Home', password: 'wrong-password' }); // can be corrected
  await setUp.enterHomeNetwork(); // with the right password
  await setUp.untilStep('finished');

  expect(setUp.getContext().device.unit_id).toBe(lamp.deviceId);
  expectSameKeyInAppAndLamp(lamp);
});

it.each([
  ['over its own Wi-Fi', wifiLamp],
  ['over Bluetooth', bluetoothLamp],
])('a lamp that loses power while it is set up %s gets new keys', async (_, kind) => {
  const lamp = await setUp.findNewLamp(kind);
  const { aesKey: firstKey } = setUp.getContext();

  await setUp.retryAfterPowerCut(lamp);
  await setUp.finish();

  expect(lamp.record.aesKey).not.toBe(firstKey);
  expectSameKeyInAppAndLamp(lamp);
});

it.each([
  ['over its own Wi-Fi', wifiLamp],
  ['over Bluetooth', bluetoothLamp],
])('the setup %s waits for a lamp that is slow to answer at home', async (_, kind) => {
  const lamp = await setUp.findNewLamp(kind);
  lamp.atHome.faults.freeze(); // the lamp announces itself at home, but doesn't answer yet
  await setUp.enterHomeNetwork();
  await untilFourthQuestionTo(lamp); // the app has given up three times
  await setUp.untilStep('waiting for the device');

  lamp.atHome.faults.thaw();

  await setUp.untilStep('finished');
});

async function untilFourthQuestionTo({ journal }: SimulatedDevice): Promise<void> {
  const getQuestions = () => journal.list().filter(({ what }) => what.startsWith('PUT'));
  await vi.waitFor(() => expect(getQuestions().length).toBeGreaterThanOrEqual(4));
}
