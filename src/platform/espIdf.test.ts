import { afterAll, afterEach, beforeAll, beforeEach, describe, expect, it, vi } from 'vitest';
import type { SimulatedDevice } from '../../simulated-home/devices/simulatedDevice';
import { startTestHome, type TestHome } from '../../simulated-home/testing/startTestHome';
import { HOME_PASSWORD } from '../../simulated-home/wireless/wifiNetworks';
import { espIdf } from './espIdf';
import { provisioningEvents } from './provisioning';
import { startTestPhone, type TestPhone } from './testing/startTestPhone';

// The app sets up new lamps with `espIdf`, which only passes its calls to the simulated phone. So if a test fails, look
// for the fault in the phone (`phone/bluetooth.ts`) or the simulated lamp (`simulated-home/devices/setUp/bluetoothPeer.ts`).

/** The password that every new device expects over Bluetooth. */
const PROOF_OF_POSSESSION = 'mofu7305';

let home: TestHome;
let phone: TestPhone;
let lamp: SimulatedDevice;
/** Gives each lamp its own name, because the home remembers the names of unplugged ones. */
let lampNumber = 0;

beforeAll(async () => {
  home = await startTestHome();
  home.wifiNetworks.add({ ssid: 'Gäste', password: 'café', level: -70 });
  phone = await startTestPhone({ home: home.controlUrl });
});
beforeEach(async () => {
  lamp = await home.unpack({
    name: `New lamp ${++lampNumber}`,
    productId: '@tovra.lighting.rgb-cw-ww.e27',
    hardwareRevision: '3',
    firmwareVersion: 'V1.1.1.105',
  });
  phone.setNetwork({ hasBluetooth: true });
  espIdf.create(); // prepares the phone's Bluetooth for a scan
});
afterEach(() => lamp.unplug());
afterAll(async () => {
  await phone.close();
  await home.close();
});

it('the phone finds no new devices while its Bluetooth is off', async () => {
  phone.setNetwork({ hasBluetooth: false });

  await expect(espIdf.scanBleDevices('TOVRA')).rejects.toThrow('Bluetooth is switched off');
});

it('the phone can connect to a lamp again without another scan', async () => {
  const lampUuid = await findLamp();
  await espIdf.connectToBLEDevice(lampUuid);
  await espIdf.disconnectDevice();

  await espIdf.connectToBLEDevice(lampUuid);

  await espIdf.setProofOfPossession(PROOF_OF_POSSESSION);
  expect(await readIdentity()).toMatchObject({ ident: { unit_id: lamp.deviceId } });
  await espIdf.disconnectDevice();
});

describe('a new lamp that is connected to the phone', () => {
  beforeEach(connectToLamp);
  afterEach(() => espIdf.disconnectDevice());

  it('isn’t found again', async () => {
    expect(await espIdf.scanBleDevices('TOVRA')).toEqual([]);
  });

  it('answers only with the right proof of possession', async () => {
    await espIdf.setProofOfPossession('wrong proof');
    await expect(readIdentity()).rejects.toThrow('proof');

    await espIdf.setProofOfPossession(PROOF_OF_POSSESSION);
    expect(await readIdentity()).toMatchObject({
      ident: { unit_id: lamp.deviceId, product_id: lamp.productId },
    });
  });

  it('needs the proof of possession again after the phone has disconnected', async () => {
    await espIdf.setProofOfPossession(PROOF_OF_POSSESSION);
    expect(await espIdf.getProofOfPossession()).toBe(PROOF_OF_POSSESSION);

    await espIdf.disconnectDevice();
    await expect(espIdf.getProofOfPossession()).rejects.toThrow('No device');

    await connectToLamp();
    await expect(readIdentity()).rejects.toThrow('proof');
  });

  it('lists the Wi-Fi networks in its range', async () => {
    await espIdf.setProofOfPossession(PROOF_OF_POSSESSION);

    expect(await espIdf.scanNetworks()).toEqual([
      { ssid: 'Home', rssi: -48 }, // the simulated home always has this network
      { ssid: 'Gäste', rssi: -70 },
    ]);
  });

  it('has no address after a wrong Wi-Fi password', async () => {
    await espIdf.setProofOfPossession(PROOF_OF_POSSESSION);
    await sendCloudAccess({ accessToken: '00112233445566778899' }); // without it, the lamp joins no Wi-Fi

    expect(await joinHomeWifi('wrong password')).toEqual(['password received', 'failed']);

    expect(await readAddress()).toEqual({ ip: 'not connected' });
  });

  it('joins the Wi-Fi with the right password, even after a wrong one', async () => {
    await espIdf.setProofOfPossession(PROOF_OF_POSSESSION);
    await sendCloudAccess({ accessToken: '00112233445566778899' });
    await joinHomeWifi('wrong password');

    expect(await joinHomeWifi(HOME_PASSWORD)).toEqual(['password received', 'joined']);

    expect(await readAddress()).toEqual({ ip: lamp.address });
    expect(lamp.record.accessToken).toBe('00112233445566778899');
  });
});

/** Sends a password for the home's Wi-Fi, and returns what the phone reports until the lamp has joined or failed. */
async function joinHomeWifi(password: string): Promise<string[]> {
  const statusNames = new Map([
    [3, 'password received'],
    [5, 'joined'],
    [6, 'failed'],
  ]);
  const reported: string[] = [];
  const stopListening = provisioningEvents.listen((status) => {
    reported.push(statusNames.get(status) ?? `unexpected status ${status}`);
  });
  await espIdf.provisionNetwork('Home', password);
  await vi.waitFor(() => expect(['joined', 'failed']).toContain(reported.at(-1)));
  stopListening();
  return reported;
}

async function sendCloudAccess({ accessToken }: { accessToken: string }) {
  const cloudAccess = {
    access_token: accessToken,
    aes_key: '0123456789abcdef0123456789abcdef',
    backend_host: 'cloud',
    backend_port: 8883,
    timezone: 'CET-1CEST,M3.5.0,M10.5.0/3',
  };
  await espIdf.sendCustomData('pmr-data', JSON.stringify(cloudAccess));
}

async function findLamp(): Promise<string> {
  const found = await espIdf.scanBleDevices('TOVRA');
  expect(found).toMatchObject([{ name: lamp.hostName }]);
  return found[0]!.serviceUuid;
}

async function connectToLamp() {
  await espIdf.connectToBLEDevice(await findLamp());
}

async function readIdentity() {
  return JSON.parse(await espIdf.sendCustomData('pmr-id', 'identify'));
}

async function readAddress() {
  return JSON.parse(await espIdf.sendCustomData('pmr-ip', 'ip'));
}
