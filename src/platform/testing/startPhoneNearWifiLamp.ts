import { expect } from 'vitest';
import { encodeFrame, FrameReader, FrameType } from '../../../simulated-home/devices/frames';
import { startTestHome } from '../../../simulated-home/testing/startTestHome';
import { sendHttp } from '../http';
import { getWifiName } from '../network';
import { connectTcp, type TcpSocket } from '../tcp';
import { forceWifiUsage, joinWifi } from '../wifi';
import { startTestPhone } from './startTestPhone';

/** Starts a phone in a home with the Wi-Fi networks "Home" and "Gäste", in which new lamps can be unpacked. */
export async function startPhoneNearWifiLamp() {
  const home = await startTestHome();
  home.wifiNetworks.add({ ssid: 'Gäste', password: 'café', level: -70 });
  const phone = await startTestPhone({ home: home.controlUrl });
  /** Gives each lamp its own name, because the home remembers the names of unplugged ones. */
  let lampNumber = 0;
  return {
    phone,

    /** Unpacks a lamp that opens its own Wi-Fi, and is set up there. Lamps with later revisions use Bluetooth. */
    unpackLamp: () =>
      home.unpack({
        name: `New lamp ${++lampNumber}`,
        productId: '@tovra.lighting.rgb-cw-ww.e27',
        hardwareRevision: '1',
        firmwareVersion: 'V1.1.1.105',
        level: -60,
      }),

    /** Sends a request to the cloud. Resolves to the status of the response, such as 200. */
    async callCloud(): Promise<number> {
      return (await sendHttp({ method: 'GET', url: `${home.cloud.url}/healthz` })).status;
    },

    /** Brings the phone and the app's traffic back to the home's Wi-Fi. */
    async returnToHomeWifi() {
      await forceWifiUsage(false);
      await expect.poll(getWifiName).toBe('Home');
    },

    async close() {
      await phone.close();
      await home.close();
    },
  };
}

/** Connects to the lamp in whose Wi-Fi the phone is. */
export const connectToLamp = (): Promise<TcpSocket> =>
  connectTcp({ host: '10.42.42.10', port: 2223, tls: true });

/** Brings the phone and the app's traffic into a lamp's Wi-Fi, and connects to the lamp. */
export async function joinLamp({ hostName }: { hostName: string }): Promise<TcpSocket> {
  await joinWifi(hostName, '90731528'); // every new lamp has this password
  await forceWifiUsage(true);
  return connectToLamp();
}

/** Asks a lamp for the Wi-Fi networks in its range. */
export async function requestNetworks(lamp: TcpSocket) {
  const reader = new FrameReader();
  const answer = new Promise<string>((resolve) =>
    lamp.onData((bytes) => {
      for (const { payload } of reader.push(Buffer.from(bytes))) resolve(payload.toString());
    }),
  );
  await send(lamp, { type: 'scan_wifi' });
  const { type, ident, networks } = JSON.parse(await answer);
  expect(type).toBe('scan_wifi_results');
  return { ident, networks };
}

interface Settings {
  ssid: string;
  password: string;
  accessToken: string;
  aesKey: string;
}

/** Sends a lamp the Wi-Fi that it should join, and what it needs for the cloud. */
export function sendSettings(lamp: TcpSocket, { ssid, password, accessToken, aesKey }: Settings) {
  return send(lamp, {
    type: 'configure',
    ssid: toHex(ssid),
    password: toHex(password),
    access_token: accessToken,
    aes_key: aesKey,
    backend_url: 'cloud',
    backend_port: 8883,
    timezone: 'CET-1CEST,M3.5.0,M10.5.0/3',
  });
}

const toHex = (text: string) => Buffer.from(text).toString('hex');

const send = (lamp: TcpSocket, message: object) =>
  lamp.write(encodeFrame(FrameType.plain, Buffer.from(JSON.stringify(message))));
