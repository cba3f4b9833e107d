import { afterAll, afterEach, beforeAll, beforeEach, describe, expect, it, onTestFinished } from 'vitest';
import type { SimulatedDevice } from '../../simulated-home/devices/simulatedDevice';
import { HOME_PASSWORD } from '../../simulated-home/wireless/wifiNetworks';
import { espIdf } from './espIdf';
import {
  findLamp,
  joinWifi,
  readAddress,
  readIds,
  sendCloudAccess,
  startPhoneNearNewLamps,
} from './testing/startPhoneNearNewLamps';

// The app sets up new lamps over the phone's Bluetooth. In these tests, both the phone and the lamp are simulated.

/** The Bluetooth password of all new lamps. The phone's functions call it "proof of possession". */
const LAMP_PASSWORD = 'mofu7305';

let home: Awaited<ReturnType<typeof startPhoneNearNewLamps>>;
let lamp: SimulatedDevice;

beforeAll(async () => {
  home = await startPhoneNearNewLamps();
});
beforeEach(async () => {
  lamp = await home.unpackLamp();
});
afterEach(async () => {
  await espIdf.disconnectDevice();
  await lamp.unplug();
});
afterAll(() => home.close());

describe('the phone', () => {
  it('finds no new lamps while its Bluetooth is off', async () => {
    home.switchBluetooth('off');
    onTestFinished(() => home.switchBluetooth('on'));

    await expect(espIdf.scanBleDevices('TOVRA')).rejects.toThrow('Bluetooth is switched off');
  });

  it('doesn’t find a lamp that is already connected', async () => {
    await espIdf.connectToBLEDevice(await findLamp(lamp));

    expect(await espIdf.scanBleDevices('TOVRA')).toEqual([]);
  });

  it('can connect to a lamp again without another search', async () => {
    const lampUuid = await findLamp(lamp);
    await espIdf.connectToBLEDevice(lampUuid);
    await espIdf.disconnectDevice();

    await espIdf.connectToBLEDevice(lampUuid);

    await espIdf.setProofOfPossession(LAMP_PASSWORD);
    expect(await readIds()).toEqual({ deviceId: lamp.deviceId, productId: lamp.productId });
  });
});

describe('a lamp that is connected to the phone', () => {
  beforeEach(async () => {
    await espIdf.connectToBLEDevice(await findLamp(lamp));
  });

  it('answers only with the right Bluetooth password', async () => {
    await espIdf.setProofOfPossession('wrong password');
    await expect(readIds()).rejects.toThrow('The proof of possession is wrong');

    await espIdf.setProofOfPossession(LAMP_PASSWORD);
    expect(await readIds()).toEqual({ deviceId: lamp.deviceId, productId: lamp.productId });
  });

  it('needs the Bluetooth password again after the phone has disconnected', async () => {
    await espIdf.setProofOfPossession(LAMP_PASSWORD);
    expect(await espIdf.getProofOfPossession()).toBe(LAMP_PASSWORD);

    await espIdf.disconnectDevice();
    await expect(espIdf.getProofOfPossession()).rejects.toThrow('No device');

    await espIdf.connectToBLEDevice(await findLamp(lamp));
    await expect(readIds()).rejects.toThrow('The proof of possession is wrong');
  });
});

describe('a lamp that has received the Bluetooth password', () => {
  beforeEach(async () => {
    await espIdf.connectToBLEDevice(await findLamp(lamp));
    await espIdf.setProofOfPossession(LAMP_PASSWORD);
  });

  it('lists the Wi-Fi networks in its range', async () => {
    home.addWifi({ ssid: 'Gäste', password: 'café', level: -70 });

    expect(await espIdf.scanNetworks()).toEqual([
      { ssid: 'Home', rssi: -48 }, // the simulated home always has this network
      { ssid: 'Gäste', rssi: -70 },
    ]);
  });

  it('joins the Wi-Fi only with the right Wi-Fi password', async () => {
    await sendCloudAccess({ accessToken: '00112233445566778899' }); // a lamp joins no Wi-Fi before it has this

    expect(await joinWifi('Home', 'wrong password')).toEqual(['password received', 'failed']);
    expect(await readAddress()).toEqual({ ip: 'not connected' });

    expect(await joinWifi('Home', HOME_PASSWORD)).toEqual(['password received', 'joined']);
    expect(await readAddress()).toEqual({ ip: lamp.address });
    expect(lamp.record.accessToken).toBe('00112233445566778899');
  });
});
