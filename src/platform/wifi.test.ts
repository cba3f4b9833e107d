import { afterAll, afterEach, beforeAll, beforeEach, describe, expect, it } from 'vitest';
import type { SimulatedDevice } from '../../simulated-home/devices/simulatedDevice';
import { type SimulatedHome, startSimulatedHome } from '../../simulated-home/testing/startSimulatedHome';
import { HOME_PASSWORD } from '../../simulated-home/wireless/wifiNetworks';
import { sendHttp } from './http';
import { getNetworkState, getWifiName } from './network';
import { connectTcp, type TcpSocket } from './tcp';
import { startTestPhone, type TestPhone } from './testing/startTestPhone';
import { forceWifiUsage, joinWifi, scanWifiNetworks } from './wifi';

// A new lamp has a Wi-Fi of its own. To set the lamp up, the app forces the phone to use this Wi-Fi. In these tests, both the
// phone and the lamp are simulated.

/** The password of every new lamp's Wi-Fi. */
const LAMP_PASSWORD = '90731528';

let home: SimulatedHome;
let phone: TestPhone;
let lamp: SimulatedDevice;

beforeAll(async () => {
  home = await startSimulatedHome();
  home.wifiNetworks.add({ ssid: 'Gäste', password: 'café', level: -70 });
  phone = await startTestPhone({ home: home.controlUrl });
});
beforeEach(async () => {
  lamp = await home.unpackLamp({ hardwareRevision: '1', level: -60 });
});
afterEach(async () => {
  await lamp.unplug();
  await forceWifiUsage(false);
  await joinWifi('Home', HOME_PASSWORD); // a phone returns there automatically, but only after some seconds
});
afterAll(async () => {
  await phone.close();
  await home.close();
});

const connectToLamp = () => connectTcp({ host: '10.42.42.10', port: 2223, tls: true });
const callCloud = () => sendHttp({ method: 'GET', url: `${home.cloud.url}/healthz` });

/** Forces the phone to use the lamp's Wi-Fi, and connects to the lamp. */
async function joinLamp(): Promise<TcpSocket> {
  await joinWifi(lamp.hostName, LAMP_PASSWORD);
  await forceWifiUsage(true);
  return connectToLamp();
}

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

describe('while the app forces the phone to use the lamp’s Wi-Fi', () => {
  it('it can’t reach the cloud', async () => {
    await joinLamp();

    await expect(callCloud()).rejects.toThrow('Network Error');
    expect(await getNetworkState()).toMatchObject({ type: 'wifi', isInternetReachable: false });
  });

  it('it can’t reach the cloud even after that Wi-Fi has gone', async () => {
    const connection = await joinLamp();
    const closed = new Promise((resolve) => connection.onClose(resolve));
    await lamp.unplug();
    await closed;
    await expect.poll(getWifiName).toBe('Home');
    await expect(callCloud()).rejects.toThrow('Network Error');

    await forceWifiUsage(false);

    expect(await callCloud()).toMatchObject({ status: 200 });
    expect(await getNetworkState()).toMatchObject({ isInternetReachable: true, ipAddress: phone.address });
  });
});
