import { afterAll, afterEach, beforeAll, beforeEach, describe, expect, it } from 'vitest';
import type { SimulatedDevice } from '../../simulated-home/devices/simulatedDevice';
import { getNetworkState, getWifiName } from './network';
import {
  joinLamp,
  requestNetworks,
  sendSettings,
  startPhoneNearWifiLamp,
} from './testing/startPhoneNearWifiLamp';
import { forceWifiUsage, scanWifiNetworks } from './wifi';

// A new lamp has a Wi-Fi of its own. The app forces the phone to use it, and sends the lamp the settings of another Wi-Fi. In
// these tests, both the phone and the lamp are simulated.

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

it('the lamp lists the Wi-Fi networks in its range', async () => {
  const connection = await joinLamp(lamp);

  expect(await requestNetworks(connection)).toMatchObject({
    ident: { unit_id: lamp.deviceId, hw_version: '1', fw_version: 'V1.1.1.105', fw_build: '105' },
    networks: [
      { ssid: '486f6d65' }, // "Home" in hexadecimal UTF-8
      { ssid: '47c3a4737465', rssi: -70 }, // "Gäste"
    ],
  });
});

describe('when the app has sent the lamp another network and its password', () => {
  const settings = {
    ssid: 'Gäste',
    accessToken: '00112233445566778899',
    aesKey: '0123456789abcdef0123456789abcdef',
  };

  beforeEach(async () => {
    const connection = await joinLamp(lamp);
    await sendSettings(connection, { ...settings, password: 'café' });
  });

  it('the lamp joins that network, and its own disappears', async () => {
    await expect.poll(() => lamp.connected).toBe(true);

    expect(lamp.record).toMatchObject(settings);
    const networks = await scanWifiNetworks();
    expect(networks.map(({ SSID }) => SSID)).toEqual(['Home', 'Gäste']);
  });

  it('the phone returns to the home’s Wi-Fi when the app no longer forces it to use the lamp’s', async () => {
    await forceWifiUsage(false);

    expect(await home.callCloud()).toBe(200);
    await expect.poll(getWifiName).toBe('Home');

    const { address } = home.phone;
    expect(await getNetworkState()).toMatchObject({ isInternetReachable: true, ipAddress: address });
  });
});
