import { afterAll, afterEach, beforeAll, beforeEach, describe, expect, it } from 'vitest';
import { encodeFrame, FrameReader, FrameType } from '../../simulated-home/devices/frames';
import type { SimulatedDevice } from '../../simulated-home/devices/simulatedDevice';
import { type SimulatedHome, startSimulatedHome } from '../../simulated-home/testing/startSimulatedHome';
import { HOME_PASSWORD } from '../../simulated-home/wireless/wifiNetworks';
import { sendHttp } from './http';
import { getNetworkState, getWifiName } from './network';
import { connectTcp, type TcpSocket } from './tcp';
import { startTestPhone, type TestPhone } from './testing/startTestPhone';
import { forceWifiUsage, joinWifi, scanWifiNetworks } from './wifi';

// A new lamp has a Wi-Fi of its own. The app forces the phone to use it, and sends the lamp the settings of another Wi-Fi. In
// these tests, both the phone and the lamp are simulated.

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
  lamp = await home.unpack({
    name: crypto.randomUUID(), // each lamp needs a new name, because the home remembers the old ones
    productId: '@tovra.lighting.rgb-cw-ww.e27',
    hardwareRevision: '1', // lamps with later revisions are set up over Bluetooth
    firmwareVersion: 'V1.1.1.105',
    level: -60,
  });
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
  });
});

describe('while a lamp is set up over its own Wi-Fi', () => {
  const send = (connection: TcpSocket, message: object) =>
    connection.write(encodeFrame(FrameType.plain, Buffer.from(JSON.stringify(message))));

  /** Lamps send and receive the names and passwords of networks as hexadecimal UTF-8. */
  const toHex = (text: string) => Buffer.from(text).toString('hex');

  it('it lists the networks in its range', async () => {
    const connection = await joinLamp();
    const reader = new FrameReader();
    const answer = new Promise((resolve) =>
      connection.onData((bytes) => {
        for (const { payload } of reader.push(Buffer.from(bytes))) resolve(JSON.parse(String(payload)));
      }),
    );

    await send(connection, { type: 'scan_wifi' });

    expect(await answer).toMatchObject({
      type: 'scan_wifi_results',
      ident: { unit_id: lamp.deviceId, hw_version: '1', fw_version: 'V1.1.1.105', fw_build: '105' },
      networks: [{ ssid: toHex('Home') }, { ssid: toHex('Gäste'), rssi: -70 }],
    });
  });

  describe('after the app has sent the lamp another network and its password', () => {
    beforeEach(async () => {
      await send(await joinLamp(), {
        type: 'configure',
        ssid: toHex('Gäste'),
        password: toHex('café'),
        access_token: '00112233445566778899',
        aes_key: '0123456789abcdef0123456789abcdef',
        backend_url: 'cloud',
        backend_port: 8883,
        timezone: 'CET-1CEST,M3.5.0,M10.5.0/3',
      });
    });

    it('the lamp joins that network, and its own disappears', async () => {
      await expect.poll(() => lamp.connected).toBe(true);

      expect(lamp.record).toMatchObject({
        ssid: 'Gäste',
        accessToken: '00112233445566778899',
        aesKey: '0123456789abcdef0123456789abcdef',
      });
      expect(await scanWifiNetworks()).toMatchObject([{ SSID: 'Home' }, { SSID: 'Gäste' }]);
    });

    it('the phone returns to the home’s Wi-Fi when the app no longer forces it to use the lamp’s', async () => {
      await forceWifiUsage(false);

      expect(await callCloud()).toMatchObject({ status: 200 });
      await expect.poll(getWifiName).toBe('Home');
      expect(await getNetworkState()).toMatchObject({ isInternetReachable: true, ipAddress: phone.address });
    });
  });
});
