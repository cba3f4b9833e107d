import { expect, vi } from 'vitest';
import type { SimulatedDevice } from '../../../simulated-home/devices/simulatedDevice';
import { startTestHome } from '../../../simulated-home/testing/startTestHome';
import { espIdf } from '../espIdf';
import { provisioningEvents } from '../provisioning';
import { startTestPhone } from './startTestPhone';

/** Starts a phone with Bluetooth in a home, in which new lamps can be unpacked. */
export async function startPhoneNearNewLamps() {
  const home = await startTestHome();
  const phone = await startTestPhone({ home: home.controlUrl });
  /** Gives each lamp its own name, because the home remembers the names of unplugged ones. */
  let lampNumber = 0;
  return {
    unpackLamp: () =>
      home.unpack({
        name: `New lamp ${++lampNumber}`,
        productId: '@tovra.lighting.rgb-cw-ww.e27',
        hardwareRevision: '3',
        firmwareVersion: 'V1.1.1.105',
      }),
    addWifi: home.wifiNetworks.add.bind(home.wifiNetworks),
    switchBluetooth: (setting: 'on' | 'off') => phone.setNetwork({ hasBluetooth: setting === 'on' }),
    async close() {
      await phone.close();
      await home.close();
    },
  };
}

/** Searches for new devices. Fails if anything but this lamp is found. Returns the lamp's Bluetooth id. */
export async function findLamp(lamp: SimulatedDevice): Promise<string> {
  await espIdf.create(); // prepares the phone's Bluetooth for a scan
  const found = await espIdf.scanBleDevices('TOVRA');
  expect(found).toMatchObject([{ name: lamp.hostName }]);
  return found[0]!.serviceUuid;
}

/** Asks the connected lamp for its ids. */
export async function readIds(): Promise<unknown> {
  const { ident } = JSON.parse(await espIdf.sendCustomData('pmr-id', 'identify'));
  return { deviceId: ident.unit_id, productId: ident.product_id };
}

/** Asks the connected lamp for its address in the Wi-Fi. */
export async function readAddress(): Promise<unknown> {
  return JSON.parse(await espIdf.sendCustomData('pmr-ip', 'ip'));
}

/** Sends the connected lamp what it needs for the cloud. Without this, it joins no Wi-Fi. */
export async function sendCloudAccess({ accessToken }: { accessToken: string }): Promise<void> {
  const cloudAccess = {
    access_token: accessToken,
    aes_key: '0123456789abcdef0123456789abcdef',
    backend_host: 'cloud',
    backend_port: 8883,
    timezone: 'CET-1CEST,M3.5.0,M10.5.0/3',
  };
  await espIdf.sendCustomData('pmr-data', JSON.stringify(cloudAccess));
}

/** Sends the connected lamp a Wi-Fi password. Returns what the lamp reports until it has joined the Wi-Fi or failed. */
export async function joinWifi(ssid: string, password: string): Promise<string[]> {
  const statusNames = new Map([
    [3, 'password received'],
    [5, 'joined'],
    [6, 'failed'],
  ]);
  const reported: string[] = [];
  const stopListening = provisioningEvents.listen((status) => {
    reported.push(statusNames.get(status) ?? `unexpected status ${status}`);
  });
  await espIdf.provisionNetwork(ssid, password);
  await vi.waitFor(() => expect(['joined', 'failed']).toContain(reported.at(-1)));
  stopListening();
  return reported;
}
