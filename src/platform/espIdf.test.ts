import { afterAll, afterEach, beforeAll, beforeEach, describe, expect, it, onTestFinished } from 'vitest';
import type { SimulatedDevice } from '../../simulated-home/devices/simulatedDevice';
import { startTestHome, type TestHome } from '../../simulated-home/testing/startTestHome';
import { HOME_PASSWORD } from '../../simulated-home/wireless/wifiNetworks';
import { espIdf } from './espIdf';
import { provisioningEvents } from './provisioning';
import { startTestPhone, type TestPhone } from './testing/startTestPhone';

// The app sets up new lamps over the phone's Bluetooth, with the functions in `espIdf`. Here, the phone and the lamps are
// simulated. If `phone/bluetooth.test.ts` or `simulated-home/documentedMessages.test.ts` fails too, the simulation is wrong.

/** The password that every new device expects over Bluetooth. */
const PROOF_OF_POSSESSION = 'mofu7305';
/** The status numbers of the phone's provisioning module. */
const Status = { applied: 3, completed: 5, failed: 6 };

let home: TestHome;
let phone: TestPhone;

beforeAll(async () => {
  home = await startTestHome();
  home.wifiNetworks.add({ ssid: 'Gäste', password: 'café', level: -70 });
  phone = await startTestPhone({ home: home.controlUrl });
  phone.setNetwork({ hasBluetooth: true });
});
beforeEach(() => espIdf.create()); // prepares the phone's Bluetooth for a scan
afterEach(() => phone.setNetwork({ hasBluetooth: true }));
afterAll(async () => {
  await phone.close();
  await home.close();
});

it('the phone finds no new devices while its Bluetooth is off', async () => {
  phone.setNetwork({ hasBluetooth: false });

  await expect(espIdf.scanBleDevices('TOVRA')).rejects.toThrow('Bluetooth is switched off');
});

describe('a new lamp', () => {
  let lamp: SimulatedDevice;
  let connect: () => Promise<void>;
  /** Gives each lamp its own name, because the home remembers the names of unplugged ones. */
  let lampNumber = 0;

  beforeEach(async () => {
    lamp = await home.unpack({
      name: `New lamp ${++lampNumber}`,
      productId: '@tovra.lighting.rgb-cw-ww.e27',
      hardwareRevision: '3',
      firmwareVersion: 'V1.1.1.105',
    });
    const found = await espIdf.scanBleDevices('TOVRA');
    expect(found).toMatchObject([{ name: lamp.hostName }]);
    connect = () => espIdf.connectToBLEDevice(found[0]!.serviceUuid);
    await connect();
  });
  afterEach(async () => {
    await espIdf.disconnectDevice();
    await lamp.unplug();
  });

  it('isn’t found again while the phone is connected to it', async () => {
    expect(await espIdf.scanBleDevices('TOVRA')).toEqual([]);
  });

  it('answers only with the right proof of possession', async () => {
    const wrongProof = 'abcd1234';
    await espIdf.setProofOfPossession(wrongProof);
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

    await connect();
    await expect(readIdentity()).rejects.toThrow('proof');
  });

  it('lists the Wi-Fi networks in its range', async () => {
    await espIdf.setProofOfPossession(PROOF_OF_POSSESSION);

    expect(await espIdf.scanNetworks()).toEqual([
      { ssid: 'Home', rssi: -48 }, // the simulated home always has this network
      { ssid: 'Gäste', rssi: -70 },
    ]);
  });

  describe('that has received a wrong Wi-Fi password', () => {
    const accessToken = '00112233445566778899';

    beforeEach(async () => {
      await espIdf.setProofOfPossession(PROOF_OF_POSSESSION);
      await sendCloudAccess(accessToken);
      const statuses = listenToStatuses();
      await espIdf.provisionNetwork('Home', 'wrong-password');
      await expect.poll(() => statuses).toEqual([Status.applied, Status.failed]);
    });

    it('returns "not connected" instead of an address', async () => {
      expect(await readAddress()).toEqual({ ip: 'not connected' });
    });

    it('joins the network when it receives the right password', async () => {
      const statuses = listenToStatuses();

      await espIdf.provisionNetwork('Home', HOME_PASSWORD);

      await expect.poll(() => statuses).toEqual([Status.applied, Status.completed]);
      expect(await readAddress()).toEqual({ ip: lamp.address });
      expect(lamp.record.accessToken).toBe(accessToken);
    });
  });

  /** Returns a list to which every status is added that the phone reports from now on. */
  function listenToStatuses(): number[] {
    const statuses: number[] = [];
    onTestFinished(provisioningEvents.listen((status) => statuses.push(status)));
    return statuses;
  }

  async function readIdentity() {
    return JSON.parse(await espIdf.sendCustomData('pmr-id', 'identify'));
  }

  async function readAddress() {
    return JSON.parse(await espIdf.sendCustomData('pmr-ip', 'ip'));
  }

  /** Sends what the lamp needs to reach the cloud once it is on the Wi-Fi. */
  async function sendCloudAccess(accessToken: string) {
    const cloudAccess = {
      access_token: accessToken,
      aes_key: '0123456789abcdef0123456789abcdef',
      backend_host: 'cloud',
      backend_port: 8883,
      timezone: 'CET-1CEST,M3.5.0,M10.5.0/3',
    };
    await espIdf.sendCustomData('pmr-data', JSON.stringify(cloudAccess));
  }
});
