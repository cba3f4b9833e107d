import { afterAll, beforeAll, beforeEach, describe, expect, it } from 'vitest';
import type { SimulatedDevice } from '../../simulated-home/devices/simulatedDevice';
import { startTestHome, type TestHome } from '../../simulated-home/testing/startTestHome';
import { HOME_PASSWORD } from '../../simulated-home/wireless/wifiNetworks';
import { espIdf } from './espIdf';
import { provisioningEvents } from './provisioning';
import { startTestPhone, type TestPhone } from './testing/startTestPhone';

/** The password that every new device expects over Bluetooth. */
const PROOF_OF_POSSESSION = 'mofu7305';
/** The status numbers of the phone's provisioning module. */
const Status = { applied: 3, completed: 5, failed: 6 };

let home: TestHome;
let phone: TestPhone;
let lamp: SimulatedDevice;

beforeAll(async () => {
  home = await startTestHome();
  home.wifiNetworks.add({ ssid: 'Gäste', password: 'café', level: -70 });
  phone = await startTestPhone({ home: home.controlUrl });
  phone.setNetwork({ hasBluetooth: true });
  lamp = await home.unpack({
    name: 'New lamp',
    productId: '@tovra.lighting.rgb-cw-ww.e27',
    hardwareRevision: '3',
    firmwareVersion: 'V1.1.1.105',
  });
});
beforeEach(() => espIdf.create());
afterAll(async () => {
  await phone.close();
  await home.close();
});

it('finds no devices while the phone’s Bluetooth is off', async () => {
  phone.setNetwork({ hasBluetooth: false });

  await expect(espIdf.scanBleDevices('TOVRA')).rejects.toThrow('Bluetooth is switched off');

  phone.setNetwork({ hasBluetooth: true });
});

describe('a new lamp that the phone has found', () => {
  beforeEach(async () => {
    const found = await espIdf.scanBleDevices('TOVRA');
    expect(found).toMatchObject([{ name: lamp.hostName }]);
    await espIdf.connectToBLEDevice(found[0]!.serviceUuid);
    return () => espIdf.disconnectDevice();
  });

  it('is hidden from other phones while it is connected', async () => {
    expect(await espIdf.scanBleDevices('TOVRA')).toEqual([]);
  });

  it('answers only with the right proof of possession', async () => {
    await espIdf.setProofOfPossession('abcd1234');
    await expect(espIdf.sendCustomData('pmr-id', 'identify')).rejects.toThrow('proof');

    await espIdf.setProofOfPossession(PROOF_OF_POSSESSION);
    const { ident } = JSON.parse(await espIdf.sendCustomData('pmr-id', 'identify'));
    expect(ident).toMatchObject({ unit_id: lamp.deviceId, product_id: lamp.productId });
  });

  it('forgets the proof of possession when the phone disconnects', async () => {
    await espIdf.setProofOfPossession(PROOF_OF_POSSESSION);
    expect(await espIdf.getProofOfPossession()).toBe(PROOF_OF_POSSESSION);

    await espIdf.disconnectDevice();

    await expect(espIdf.getProofOfPossession()).rejects.toThrow('No device');
  });

  it('lists the Wi-Fi networks in its range', async () => {
    await espIdf.setProofOfPossession(PROOF_OF_POSSESSION);

    expect(await espIdf.scanNetworks()).toEqual([
      { ssid: 'Home', rssi: -48 },
      { ssid: 'Gäste', rssi: -70 },
    ]);
  });

  it('joins the home network, even after a wrong password', async () => {
    const statuses: number[] = [];
    provisioningEvents.listen((status) => statuses.push(status));
    const readAddress = async () => JSON.parse(await espIdf.sendCustomData('pmr-ip', 'ip'));
    await espIdf.setProofOfPossession(PROOF_OF_POSSESSION);
    const data = {
      access_token: '00112233445566778899',
      aes_key: '0123456789abcdef0123456789abcdef',
      backend_host: 'cloud',
      backend_port: 8883,
      timezone: 'CET-1CEST,M3.5.0,M10.5.0/3',
    };
    await espIdf.sendCustomData('pmr-data', JSON.stringify(data));

    await espIdf.provisionNetwork('Home', 'wrong-password');
    await expect.poll(() => statuses).toEqual([Status.applied, Status.failed]);
    expect(await readAddress()).toEqual({ ip: 'not connected' });

    statuses.length = 0;
    await espIdf.provisionNetwork('Home', HOME_PASSWORD);
    await expect.poll(() => statuses).toEqual([Status.applied, Status.completed]);
    expect(await readAddress()).toEqual({ ip: lamp.address });
    expect(lamp.record.accessToken).toBe(data.access_token);
  });
});
