import { afterAll, afterEach, beforeAll, expect, it, vi } from 'vitest';
import {
  firstGeneration,
  overBluetooth,
  overOwnWifi,
  startTestSetUp,
  type TestSetUp,
} from './testing/startTestSetUp';

const WRONG_PASSWORD = 'cold-welcome';

let setUp: TestSetUp;
beforeAll(async () => {
  setUp = await startTestSetUp();
  // The app checks three times whether a new lamp answers. With these times, that takes less than two seconds.
  Object.assign(setUp.app.connectionTimeouts, { serverStart: 1_000, serverPing: 200, serverRetry: 100 });
});
afterEach(() => setUp.cleanUp());
afterAll(() => setUp.close());

it.each([
  ['of the first generation', firstGeneration],
  ['with its own Wi-Fi', overOwnWifi],
  ['with Bluetooth', overBluetooth],
])('after a wrong password, the user can enter another one for a lamp %s', async (_, way) => {
  const lamp = await setUp.findNewLamp(way);
  await setUp.enterNetworkUntilTimeout('Home', WRONG_PASSWORD);
  await vi.waitFor(() => expect(lamp.setUp.isOpen).toBe(true)); // the lamp waits for another password
  // The setup usually chooses the strongest signal, but now it must stay with this lamp.
  await setUp.unpack('Nearer lamp', way.hardwareRevision, { level: -20 });

  setUp.tapRetry();
  await setUp.untilStep('asking for the home network');
  // The form still shows what the user has entered for this lamp.
  expect(setUp.getContext()).toMatchObject({
    device: { unit_id: lamp.deviceId },
    ssid: 'Home',
    password: WRONG_PASSWORD,
  });
  await setUp.finish(); // with the right password

  expect(setUp.recordOf(lamp)?.aesKey).toBe(lamp.record.aesKey);
});

it.each([
  ['over its own Wi-Fi', overOwnWifi],
  ['over Bluetooth', overBluetooth],
])('a lamp that loses power while it is set up %s gets new keys after a retry', async (_, way) => {
  const lamp = await setUp.findNewLamp(way);
  const { aesKey: firstKey } = setUp.getContext();

  await setUp.retryAfterPowerCut(lamp); // it loses power now, and the retry finds it again
  await setUp.finish();

  expect(lamp.record.aesKey).not.toBe(firstKey);
  expect(setUp.recordOf(lamp)?.aesKey).toBe(lamp.record.aesKey);
});

it.each([
  ['over its own Wi-Fi', overOwnWifi],
  ['over Bluetooth', overBluetooth],
])('the setup %s waits for a lamp that is slow to answer in the home network', async (_, way) => {
  const lamp = await setUp.findNewLamp(way);
  lamp.atHome.faults.freeze(); // the lamp announces itself at home, but doesn't answer yet
  await setUp.enterHomeNetwork();
  await lamp.journal.waitFor(({ what }) => what.startsWith('PUT')); // the app's first check
  await new Promise((resolve) => setTimeout(resolve, 2_000)); // by now, all three checks have failed
  await setUp.untilStep('waiting for the device');

  lamp.atHome.faults.thaw();

  await setUp.untilStep('finished');
});
