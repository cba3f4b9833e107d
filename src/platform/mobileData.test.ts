/*
 * Checks what the app can reach while the phone moves between Wi-Fi and mobile data. The tests
 * share one simulated home and one phone. Before each test the phone goes to Wi-Fi, connects to a
 * lamp and changes to mobile data, so the state that the previous test left doesn't matter.
 */
import { afterAll, beforeAll, beforeEach, expect, it } from 'vitest';
import { type SimulatedHome, startSimulatedHome } from '../../simulated-home/testing/startSimulatedHome';
import { HOME_PASSWORD } from '../../simulated-home/wireless/wifiNetworks';
import { sendHttp } from './http';
import { getNetworkState, getWifiName } from './network';
import { connectTcp } from './tcp';
import { startTestPhone, type TestPhone } from './testing/startTestPhone';
import { joinWifi } from './wifi';

let home: SimulatedHome;
let phone: TestPhone;
let lamp: { host: string; port: number };

beforeAll(async () => {
  home = await startSimulatedHome();
  phone = await startTestPhone({ home: home.controlUrl });
  lamp = { host: home.device('Sofa lamp').address, port: 3333 };
});
afterAll(async () => {
  await phone.close();
  await home.close();
});

// The user leaves home, so the phone changes from Wi-Fi to mobile data.
beforeEach(async () => {
  phone.setNetwork({ type: 'wifi' });
  const connection = await connectTcp(lamp);
  // Listens before the network changes, so that the close can't be missed. Waiting for it also
  // shows that an open connection ends with the Wi-Fi.
  const closed = new Promise((resolve) => connection.onClose(resolve));
  phone.setNetwork({ type: 'cellular' });
  await closed;
});

it('on mobile data, the app reaches the cloud, but no lamp at home', async () => {
  const response = await sendHttp({ method: 'GET', url: `${home.cloud.url}/healthz` });
  expect(response.status).toBe(200);
  await expect(connectTcp(lamp)).rejects.toThrow('Cannot reach');

  expect(await getWifiName()).toBeNull();
  expect(await getNetworkState()).toMatchObject({ ipAddress: null });
});

it('the app reaches the lamp again when the phone is back on Wi-Fi', async () => {
  phone.setNetwork({ type: 'wifi' });

  expect(await getWifiName()).toBe('Home');
  (await connectTcp(lamp)).destroy();
});

it('the app reaches the lamp again when it joins the home’s Wi-Fi', async () => {
  // Nothing else switches the phone back here: joining a network must by itself end the use of
  // mobile data.
  await joinWifi('Home', HOME_PASSWORD);

  (await connectTcp(lamp)).destroy();
});
