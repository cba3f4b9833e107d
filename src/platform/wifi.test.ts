import { afterAll, afterEach, beforeAll, beforeEach, describe, expect, it } from 'vitest';
import { encodeFrame, FrameReader, FrameType } from '../../simulated-home/devices/frames';
import type { SimulatedDevice } from '../../simulated-home/devices/simulatedDevice';
import { startTestHome, type TestHome } from '../../simulated-home/testing/startTestHome';
import { HOME_PASSWORD } from '../../simulated-home/wireless/wifiNetworks';
import { sendHttp } from './http';
import { getNetworkState, getWifiName } from './network';
import { connectTcp, type TcpSocket } from './tcp';
import { startTestPhone, type TestPhone } from './testing/startTestPhone';
import { forceWifiUsage, joinWifi, scanWifiNetworks } from './wifi';

// A new lamp opens a Wi-Fi of its own, in which the app sets it up. That Wi-Fi has no internet, so phones keep using
// another network unless the app binds its traffic to the lamp's Wi-Fi: `forceWifiUsage(true)`.

/** The password of every new device's own Wi-Fi. */
const DEVICE_PASSWORD = '90731528';
/** Where a new device answers in its own Wi-Fi. */
const DEVICE = { host: '10.42.42.10', port: 2223, tls: true };

let home: TestHome;
let phone: TestPhone;
beforeAll(async () => {
  home = await startTestHome();
  home.wifiNetworks.add({ ssid: 'Gäste', password: 'café', level: -70 });
  phone = await startTestPhone({ home: home.controlUrl });
});
afterAll(async () => {
  await phone.close();
  await home.close();
});

const requestFromCloud = () => sendHttp({ method: 'GET', url: `${home.cloud.url}/healthz` });

describe('near a new lamp, which has a Wi-Fi of its own', () => {
  let lamp: SimulatedDevice;
  let unpackedLamps = 0;

  beforeEach(async () => {
    lamp = await home.unpack({
      name: `New lamp ${++unpackedLamps}`,
      productId: '@tovra.lighting.rgb-cw-ww.e27',
      hardwareRevision: '1',
      firmwareVersion: 'V1.1.1.105',
      level: -60,
    });
  });
  afterEach(async () => {
    await lamp.unplug();
    await forceWifiUsage(false);
    await expect.poll(getWifiName).toBe('Home');
  });

  it('the phone finds all networks', async () => {
    expect(await scanWifiNetworks()).toEqual([
      { SSID: 'Home', level: -48 },
      { SSID: 'Gäste', level: -70 },
      { SSID: lamp.hostName, level: -60 },
    ]);
  });

  it('the phone only joins a network with its password', async () => {
    await expect(joinWifi(lamp.hostName, HOME_PASSWORD)).rejects.toThrow('password');
    expect(await getWifiName()).toBe('Home');

    await joinWifi(lamp.hostName, DEVICE_PASSWORD);
    expect(await getWifiName()).toBe(lamp.hostName);
  });

  it('the app reaches the lamp only while its traffic is bound to the lamp’s Wi-Fi', async () => {
    await joinWifi(lamp.hostName, DEVICE_PASSWORD);
    await expect(connectTcp(DEVICE)).rejects.toThrow('Cannot reach');

    await forceWifiUsage(true);

    (await connectTcp(DEVICE)).destroy();
  });

  it('the app reaches nothing else while its traffic is bound to the lamp’s Wi-Fi', async () => {
    await joinWifi(lamp.hostName, DEVICE_PASSWORD);
    await forceWifiUsage(true);

    await expect(requestFromCloud()).rejects.toThrow('Network Error');
    expect(await getNetworkState()).toMatchObject({ type: 'wifi', isInternetReachable: false });
  });

  it('the app’s traffic stays bound to a network that is gone, until the app releases it', async () => {
    const socket = await connectToLamp();
    const closed = new Promise((resolve) => socket.onClose(resolve));

    await lamp.unplug();
    await closed;
    await expect.poll(getWifiName).toBe('Home');
    await expect(requestFromCloud()).rejects.toThrow('Network Error');

    await forceWifiUsage(false);
    expect((await requestFromCloud()).status).toBe(200);
  });

  it('the lamp lists the Wi-Fi networks in its range', async () => {
    const socket = await connectToLamp();

    expect(await request(socket, { type: 'scan_wifi' })).toMatchObject({
      type: 'scan_wifi_results',
      ident: { unit_id: lamp.deviceId, hw_version: '1', fw_version: 'V1.1.1.105', fw_build: '105' },
      networks: [
        { ssid: '486f6d65' }, // "Home" in hexadecimal UTF-8
        { ssid: '47c3a4737465', rssi: -70 }, // "Gäste"
      ],
    });
  });

  describe('when the app has sent the lamp another network and its password', () => {
    beforeEach(async () => {
      const socket = await connectToLamp();
      await send(socket, {
        type: 'configure',
        ssid: toHex('Gäste'),
        password: toHex('café'),
        access_token: '00112233445566778899',
        aes_key: '0123456789abcdef0123456789abcdef',
        backend_url: 'cloud',
        backend_port: 8883,
        timezone: 'CET-1CEST,M3.5.0,M10.5.0/3',
      });
      await forceWifiUsage(false);
    });

    it('the lamp joins that network, and its own disappears', async () => {
      await expect.poll(() => lamp.connected).toBe(true);

      expect(lamp.record).toMatchObject({
        ssid: 'Gäste',
        accessToken: '00112233445566778899',
        aesKey: '0123456789abcdef0123456789abcdef',
      });
      expect((await scanWifiNetworks()).map(({ SSID }) => SSID)).not.toContain(lamp.hostName);
    });

    it('the phone returns to the home’s Wi-Fi', async () => {
      expect((await requestFromCloud()).status).toBe(200);
      await expect.poll(getWifiName).toBe('Home');
      expect(await getNetworkState()).toMatchObject({ isInternetReachable: true, ipAddress: phone.address });
    });
  });

  /** Connects to the lamp in its own Wi-Fi. */
  async function connectToLamp(): Promise<TcpSocket> {
    await joinWifi(lamp.hostName, DEVICE_PASSWORD);
    await forceWifiUsage(true);
    return connectTcp(DEVICE);
  }
});

describe('on mobile data', () => {
  let lampAtHome: { host: string; port: number };

  beforeEach(async () => {
    lampAtHome = { host: home.device('Sofa lamp').address, port: 3333 };
    const socket = await connectTcp(lampAtHome);
    const closed = new Promise((resolve) => socket.onClose(resolve));
    phone.setNetwork({ type: 'cellular' });
    await closed;
    return () => phone.setNetwork({ type: 'wifi' });
  });

  it('the app reaches the cloud, but no device at home', async () => {
    expect((await requestFromCloud()).status).toBe(200);
    await expect(connectTcp(lampAtHome)).rejects.toThrow('Cannot reach');
    expect(await getWifiName()).toBeNull();
    expect(await getNetworkState()).toMatchObject({ ipAddress: null });
  });

  it('the app reaches the devices again when the phone is back on Wi-Fi', async () => {
    phone.setNetwork({ type: 'wifi' });

    expect(await getWifiName()).toBe('Home');
    (await connectTcp(lampAtHome)).destroy();
  });

  it('the app reaches the devices again when it joins the home’s Wi-Fi', async () => {
    await joinWifi('Home', HOME_PASSWORD);

    (await connectTcp(lampAtHome)).destroy();
  });
});

const toHex = (text: string) => Buffer.from(text).toString('hex');

const send = (socket: TcpSocket, message: object) =>
  socket.write(encodeFrame(FrameType.plain, Buffer.from(JSON.stringify(message))));

/** Sends a message to a new device, and returns the answer. */
async function request(socket: TcpSocket, message: object): Promise<unknown> {
  const reader = new FrameReader();
  const answer = new Promise<string>((resolve) =>
    socket.onData((bytes) => {
      for (const { payload } of reader.push(Buffer.from(bytes))) resolve(payload.toString());
    }),
  );
  await send(socket, message);
  return JSON.parse(await answer);
}
