import { afterAll, afterEach, beforeAll, beforeEach, describe, expect, it, onTestFinished } from 'vitest';
import type { SimulatedDevice } from '../../simulated-home/devices/simulatedDevice';
import { type SimulatedHome, startSimulatedHome } from '../../simulated-home/testing/startSimulatedHome';
import { HOME_PASSWORD } from '../../simulated-home/wireless/wifiNetworks';
import { espIdf } from './espIdf';
import { provisioningEvents } from './provisioning';
import { startTestPhone, type TestPhone } from './testing/startTestPhone';

// The app sets up new lamps over the phone's Bluetooth. In these tests, both the phone and the lamp are simulated.

/** The Bluetooth password of all new lamps. The phone's functions call it "proof of possession". */
const LAMP_PASSWORD = 'mofu7305';

let home: SimulatedHome;
let phone: TestPhone;
let lamp: SimulatedDevice;

beforeAll(async () => {
  home = await startSimulatedHome();
  phone = await startTestPhone({ home: home.controlUrl });
});
beforeEach(async () => {
  lamp = await home.unpackLamp();
  await espIdf.create();
});
afterEach(async () => {
  await espIdf.disconnectDevice();
  await lamp.unplug();
});
afterAll(async () => {
  await phone.close();
  await home.close();
});

async function connect() {
  const [newLamp] = await espIdf.scanBleDevices('TOVRA');
  await espIdf.connectToBLEDevice(newLamp!.serviceUuid);
}

/** Sends a request to the connected lamp, and returns its answer. */
const request = async (endpoint: string, text: string) =>
  JSON.parse(await espIdf.sendCustomData(endpoint, text));

describe('the phone', () => {
  it('finds a new lamp', async () => {
    expect(await espIdf.scanBleDevices('TOVRA')).toMatchObject([{ name: lamp.hostName }]);
  });

  it('finds no new lamps while its Bluetooth is off', async () => {
    phone.setNetwork({ hasBluetooth: false });
    onTestFinished(() => phone.setNetwork({ hasBluetooth: true }));

    await expect(espIdf.scanBleDevices('TOVRA')).rejects.toThrow('Bluetooth is switched off');
  });

  it('doesn’t find a lamp that is already connected', async () => {
    await connect();

    expect(await espIdf.scanBleDevices('TOVRA')).toEqual([]);
  });

  it('can connect to a lamp again without another search', async () => {
    const [newLamp] = await espIdf.scanBleDevices('TOVRA');
    await espIdf.connectToBLEDevice(newLamp!.serviceUuid);
    await espIdf.disconnectDevice();

    await espIdf.connectToBLEDevice(newLamp!.serviceUuid);

    await espIdf.setProofOfPossession(LAMP_PASSWORD);
    expect(await request('pmr-id', 'identify')).toMatchObject({ ident: { unit_id: lamp.deviceId } });
  });
});

describe('a lamp that is connected to the phone', () => {
  beforeEach(connect);

  it('answers only with the right Bluetooth password', async () => {
    await espIdf.setProofOfPossession('wrong password');
    await expect(request('pmr-id', 'identify')).rejects.toThrow('The proof of possession is wrong');

    await espIdf.setProofOfPossession(LAMP_PASSWORD);
    expect(await request('pmr-id', 'identify')).toMatchObject({
      ident: { unit_id: lamp.deviceId, product_id: lamp.productId },
    });
  });

  it('needs the Bluetooth password again after the phone has disconnected', async () => {
    await espIdf.setProofOfPossession(LAMP_PASSWORD);
    expect(await espIdf.getProofOfPossession()).toBe(LAMP_PASSWORD);

    await espIdf.disconnectDevice();
    await expect(espIdf.getProofOfPossession()).rejects.toThrow('No device');

    await connect();
    await expect(request('pmr-id', 'identify')).rejects.toThrow('The proof of possession is wrong');
  });
});

describe('a lamp that has received the Bluetooth password', () => {
  beforeEach(async () => {
    await connect();
    await espIdf.setProofOfPossession(LAMP_PASSWORD);
  });

  it('lists the Wi-Fi networks in its range', async () => {
    home.wifiNetworks.add({ ssid: 'Gäste', password: 'café', level: -70 });

    expect(await espIdf.scanNetworks()).toEqual([
      { ssid: 'Home', rssi: -48 }, // the simulated home always has this network
      { ssid: 'Gäste', rssi: -70 },
    ]);
  });

  it('joins the Wi-Fi only with the right Wi-Fi password', async () => {
    const cloudAccess = {
      access_token: '00112233445566778899',
      aes_key: '0123456789abcdef0123456789abcdef',
      backend_host: 'cloud',
      backend_port: 8883,
      timezone: 'CET-1CEST,M3.5.0,M10.5.0/3',
    };
    await espIdf.sendCustomData('pmr-data', JSON.stringify(cloudAccess)); // a lamp joins no Wi-Fi before it has this

    expect(await sendWifiPassword('wrong password')).toEqual(['password received', 'failed']);
    expect(await request('pmr-ip', 'ip')).toEqual({ ip: 'not connected' });

    expect(await sendWifiPassword(HOME_PASSWORD)).toEqual(['password received', 'joined']);
    expect(await request('pmr-ip', 'ip')).toEqual({ ip: lamp.address });
    expect(lamp.record.accessToken).toBe('00112233445566778899');
  });
});

/** Sends the lamp the home's Wi-Fi with this password, and returns the two things that the lamp then reports. */
async function sendWifiPassword(password: string) {
  const statusNames: Record<number, string> = { 3: 'password received', 5: 'joined', 6: 'failed' };
  const reports: string[] = [];
  onTestFinished(provisioningEvents.listen((status) => reports.push(statusNames[status] ?? `${status}`)));
  await espIdf.provisionNetwork('Home', password);
  await expect.poll(() => reports).toHaveLength(2);
  return reports;
}
