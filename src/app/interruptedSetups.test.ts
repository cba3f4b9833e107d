import { afterEach, beforeEach, expect, it } from 'vitest';
import {
  bluetoothLamp,
  firstGenerationLamp,
  startTestSetUp,
  type TestSetUp,
  wifiLamp,
} from './testing/startTestSetUp';

let phone: TestSetUp;
beforeEach(async () => {
  phone = await startTestSetUp();
});
afterEach(() => phone.close());

// When a lamp has the password of the home network, it needs a while to connect there. If the app restarts in the
// meantime, it has to complete the setup.
it.each([
  ['of the first generation', firstGenerationLamp],
  ['with its own Wi-Fi', wifiLamp],
  ['with Bluetooth', bluetoothLamp],
])('a new lamp %s is set up even if the app restarts', async (_, kind) => {
  const lamp = await phone.findNewLamp(kind);
  await phone.sendHomePassword(lamp);

  await phone.restartApp();

  await phone.untilSetUp(lamp); // connected to the app, with the same access token in the lamp, the app and the cloud
});

it.each([
  ['with its own Wi-Fi', { name: 'Dining lamp', hasBluetooth: false }],
  ['with Bluetooth', { name: 'Sofa lamp', hasBluetooth: true }],
])('a reset lamp %s is set up again even if the app restarts', async (_, { name, hasBluetooth }) => {
  const lamp = await phone.findResetLamp(name, { hasBluetooth });
  await phone.sendHomePassword(lamp);

  await phone.restartApp();

  await phone.untilSetUp(lamp);
});

// Each setup gives the lamp a new access token. The app can't control the lamp with the old one.
it('the new access token of a reset lamp isn’t replaced by the old one', async () => {
  const lamp = await phone.findResetLamp('Dining lamp', { hasBluetooth: false });
  await phone.sendHomePassword(lamp);

  phone.home.cloud.faults.freeze(); // The cloud stops responding. It still has the old token.
  await phone.restartApp();
  await phone.untilFinishedInApp(lamp);
  phone.home.cloud.faults.thaw(); // Now the cloud responds to the app, with the old token.

  await phone.untilSetUp(lamp);
  expect(phone.tokenInApp(lamp)).toBe(lamp.record.accessToken);
});
