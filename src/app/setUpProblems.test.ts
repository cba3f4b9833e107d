import { afterAll, afterEach, beforeAll, expect, it, vi } from 'vitest';
import {
  firstGeneration,
  overBluetooth,
  overOwnWifi,
  startTestSetUp,
  type TestSetUp,
} from './testing/startTestSetUp';

let setUp: TestSetUp;
beforeAll(async () => {
  setUp = await startTestSetUp();
  Object.assign(setUp.app.connectionTimeouts, { serverStart: 1_000, serverPing: 200, serverRetry: 100 });
});
afterEach(() => setUp.cleanUp());
afterAll(() => setUp.close());

it.each([
  ['of the first generation', firstGeneration],
  ['with its own Wi-Fi', overOwnWifi],
  ['with Bluetooth', overBluetooth],
])('after a wrong password, a lamp %s can be given the right one', async (_, way) => {
  const lamp = await setUp.findNewLamp(way);
  const { deviceWait } = setUp.onboardingTimeouts;
  setUp.onboardingTimeouts.deviceWait = 1_000;
  await setUp.enterNetwork('Home', 'cold-welcome');
  await setUp.untilStep('ERROR_DEVICE_CONNECTION');
  setUp.onboardingTimeouts.deviceWait = deviceWait;
  await vi.waitFor(() => expect(lamp.setUp.isOpen).toBe(true));
  // The app has to find the same lamp again, although another one is nearer now.
  await setUp.unpack('Nearer lamp', way.hardwareRevision, { level: -20 });

  setUp.send({ type: 'RETRY_DEVICE_CONNECTION' });
  await setUp.untilStep('WIFI_PROMPT');
  expect(setUp.getContext()).toMatchObject({
    device: { unit_id: lamp.deviceId },
    ssid: 'Home',
    password: 'cold-welcome',
  });

  await setUp.enterHomeNetwork();
  await setUp.untilStep('FINISHED');
  expect(setUp.recordOf(lamp)?.aesKey).toBe(lamp.record.aesKey);
});

it.each([
  ['over its own Wi-Fi', overOwnWifi],
  ['over Bluetooth', overBluetooth],
])('a lamp that lost power after it was found can be set up %s, with new keys', async (_, way) => {
  const lamp = await setUp.findNewLamp(way);
  const { aesKey: firstKey } = setUp.getContext();
  await lamp.unplug();
  await setUp.enterHomeNetwork();
  await setUp.untilStep('ERROR');

  await lamp.plugIn();
  setUp.send({ type: 'RETRY' });
  await setUp.untilStep('DISPLAY_DEVICE_INFO');
  await setUp.enterHomeNetwork();
  await setUp.untilStep('FINISHED');

  expect(lamp.record.aesKey).not.toBe(firstKey);
  expect(setUp.recordOf(lamp)?.aesKey).toBe(lamp.record.aesKey);
});

it.each([
  ['over its own Wi-Fi', overOwnWifi],
  ['over Bluetooth', overBluetooth],
])('the setup %s waits for a lamp that needs long to answer in the home network', async (_, way) => {
  const lamp = await setUp.findNewLamp(way);
  lamp.atHome.faults.freeze(); // the lamp still announces itself
  await setUp.enterHomeNetwork();
  await lamp.journal.waitFor(({ what }) => what.startsWith('PUT'));
  await new Promise((resolve) => setTimeout(resolve, 2_000)); // by now, every check of the lamp's server has failed
  await setUp.untilStep('WAIT_FOR_DEVICE_CONNECTION');

  lamp.atHome.faults.thaw();

  await setUp.untilStep('FINISHED');
});
