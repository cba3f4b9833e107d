import { afterAll, afterEach, beforeAll, beforeEach, expect, it } from 'vitest';
import type { SimulatedDevice } from '../../simulated-home/devices/simulatedDevice';
import { getNetworkState, getWifiName } from './network';
import { connectToLamp, joinLamp, startPhoneNearWifiLamp } from './testing/startPhoneNearWifiLamp';
import { forceWifiUsage, joinWifi, scanWifiNetworks } from './wifi';

// A new lamp has a Wi-Fi of its own, in which the app sets it up. These tests check how the app can use that Wi-Fi. Both the
// phone and the lamp are simulated.

/** The password of every new lamp's Wi-Fi. */
const LAMP_PASSWORD = '90731528';

let home: Awaited<ReturnType<typeof startPhoneNearWifiLamp>>;
let lamp: SimulatedDevice;

beforeAll(async () => {
  home = await startPhoneNearWifiLamp();
});
beforeEach(async () => {
  lamp = await home.unpackLamp();
});
afterEach(async () => {
  await lamp.unplug();
  await home.returnToHomeWifi();
});
afterAll(() => home.close());

it('the app finds the networks at home and that of the lamp', async () => {
  expect(await scanWifiNetworks()).toEqual([
    { SSID: 'Home', level: -48 },
    { SSID: 'Gäste', level: -70 },
    { SSID: lamp.hostName, level: -60 },
  ]);
});

it('the app can only join a network with its password', async () => {
  await expect(joinWifi(lamp.hostName, 'wrong password')).rejects.toThrow('password');
  expect(await getWifiName()).toBe('Home');

  await joinWifi(lamp.hostName, LAMP_PASSWORD);
  expect(await getWifiName()).toBe(lamp.hostName);
});

// The lamp's Wi-Fi has no internet, so a phone that has joined it still sends everything through another network.
it('the app reaches the lamp only after it has forced the phone to use the lamp’s Wi-Fi', async () => {
  await joinWifi(lamp.hostName, LAMP_PASSWORD);
  await expect(connectToLamp()).rejects.toThrow('Cannot reach');

  await forceWifiUsage(true);

  (await connectToLamp()).destroy();
});

it('the app can’t reach the cloud while it forces the phone to use the lamp’s Wi-Fi', async () => {
  await joinLamp(lamp);

  await expect(home.callCloud()).rejects.toThrow('Network Error');
  expect(await getNetworkState()).toMatchObject({ type: 'wifi', isInternetReachable: false });
});

it('the app can’t reach the cloud after the lamp’s Wi-Fi has gone, until it no longer forces its use', async () => {
  const connection = await joinLamp(lamp);
  const closed = new Promise((resolve) => connection.onClose(resolve));

  await lamp.unplug();
  await closed;
  await expect.poll(getWifiName).toBe('Home');
  await expect(home.callCloud()).rejects.toThrow('Network Error');

  await forceWifiUsage(false);
  expect(await home.callCloud()).toBe(200);
});
