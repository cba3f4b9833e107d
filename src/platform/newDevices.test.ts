/*
 * Follows new devices from unpacking to their connection with the cloud, once through the device's
 * own Wi-Fi and once over Bluetooth, and checks what the phone reaches on the way. The tests play
 * the app's part: they join or scan, send the device its keys and the home's Wi-Fi credentials,
 * then compare the result with the simulated device's record. All of them share one home and one
 * phone, so each must leave the phone in a state that the next can start from.
 */
import { afterAll, beforeAll, expect, it } from 'vitest';
import { encodeFrame, FrameReader, FrameType } from '../../simulated-home/devices/frames';
import type { SimulatedDevice } from '../../simulated-home/devices/simulatedDevice';
import { startTestHome, type TestHome } from '../../simulated-home/testing/startTestHome';
import { HOME_PASSWORD } from '../../simulated-home/wireless/wifiNetworks';
import { espIdf } from './espIdf';
import { sendHttp } from './http';
import { getNetworkState, getWifiName } from './network';
import { provisioningEvents } from './provisioning';
import { connectTcp, type TcpSocket } from './tcp';
import { startTestPhone, type TestPhone } from './testing/startTestPhone';
import { forceWifiUsage, joinWifi, scanWifiNetworks } from './wifi';

/**
 * The same address serves different lamps, because each is reached through its own Wi-Fi. It can
 * only be reached while the phone has joined that Wi-Fi and the traffic is bound to it.
 */
const DEVICE = { host: '10.42.42.10', port: 2223, tls: true };
const KEYS = { access_token: '00112233445566778899', aes_key: '0123456789abcdef0123456789abcdef' };
const BACKEND = { backend_port: 8883, timezone: 'CET-1CEST,M3.5.0,M10.5.0/3' };
const COLOR_LAMP = '@tovra.lighting.rgb-cw-ww.e27';

/**
 * Changes to this home last for the whole run: the network "Gäste", added in the first test, is
 * expected again in the Bluetooth scan of the last one.
 */
let home: TestHome;
let phone: TestPhone;
beforeAll(async () => {
  home = await startTestHome();
  phone = await startTestPhone({ home: home.controlUrl });
});
afterAll(async () => {
  await phone.close();
  await home.close();
});

/**
 * The lamps differ in their hardware revision: the one with revision 1 is set up through its own
 * Wi-Fi, the one with revision 3 over Bluetooth.
 */
const unpack = (name: string, hardwareRevision: string, level?: number): Promise<SimulatedDevice> =>
  home.unpack({ name, productId: COLOR_LAMP, hardwareRevision, firmwareVersion: 'V1.1.1.105', level });
const askCloud = () => sendHttp({ method: 'GET', url: `${home.cloud.url}/healthz` });
/**
 * Writes the UTF-8 bytes of a text as hex digits. A letter such as "ä" takes two bytes, so "Gäste"
 * has five letters but becomes the six bytes 47 c3 a4 73 74 65.
 */
const hex = (text: string) => Buffer.from(text).toString('hex');

const send = (socket: TcpSocket, message: object) =>
  socket.write(encodeFrame(FrameType.plain, Buffer.from(JSON.stringify(message))));

/**
 * Sends a message and returns the first frame that arrives afterwards, parsed as JSON. The
 * listener is in place before the message is sent, so a quick answer isn't lost. Without an answer
 * the promise stays pending until the test times out.
 */
async function ask(socket: TcpSocket, message: object) {
  const reader = new FrameReader();
  const answer = new Promise<string>((resolve) =>
    socket.onData((bytes) => {
      // One block of bytes may complete several frames or none. Only the first frame counts, since
      // resolving a promise again has no effect.
      for (const { payload } of reader.push(Buffer.from(bytes))) resolve(payload.toString());
    }),
  );
  await send(socket, message);
  return JSON.parse(await answer);
}

it("sets up a device through the device's own Wi-Fi, and reaches nothing else while bound to it", async () => {
  home.wifiNetworks.add({ ssid: 'Gäste', password: 'café', level: -70 });
  const lamp = await unpack('Cellar lamp', '1', -60);
  expect(await scanWifiNetworks()).toEqual([
    { SSID: 'Home', level: -48 },
    { SSID: 'Gäste', level: -70 },
    { SSID: lamp.hostName, level: -60 },
  ]);
  await expect(joinWifi(lamp.hostName, HOME_PASSWORD)).rejects.toThrow('password');
  await joinWifi(lamp.hostName, '90731528');
  expect(await getWifiName()).toBe(lamp.hostName);
  // Joining the device's Wi-Fi isn't enough to reach it. The same call succeeds below, once the
  // traffic is bound to Wi-Fi.
  await expect(connectTcp(DEVICE)).rejects.toThrow('Cannot reach');

  await forceWifiUsage(true);
  await expect(askCloud()).rejects.toThrow('Network Error');
  expect(await getNetworkState()).toMatchObject({ type: 'wifi', isInternetReachable: false });
  const socket = await connectTcp(DEVICE);
  expect(await ask(socket, { type: 'scan_wifi' })).toMatchObject({
    type: 'scan_wifi_results',
    ident: { unit_id: lamp.deviceId, hw_version: '1', fw_version: 'V1.1.1.105', fw_build: '105' },
    networks: [{ ssid: hex('Home') }, { ssid: '47c3a4737465', rssi: -70 }],
  });
  const credentials = { ssid: hex('Gäste'), password: hex('café') };
  await send(socket, { type: 'configure', backend_url: 'cloud', ...BACKEND, ...KEYS, ...credentials });
  // The binding is released only after the credentials were sent, because the device can't be
  // reached without it. The cloud can be reached again right away, while the return to the home's
  // Wi-Fi is polled for.
  await forceWifiUsage(false);

  expect((await askCloud()).status).toBe(200);
  await expect.poll(getWifiName).toBe('Home');
  expect(await getNetworkState()).toMatchObject({ isInternetReachable: true, ipAddress: phone.address });
  await expect.poll(() => lamp.connected).toBe(true);
  // The name and password travelled as hex, but the record holds the readable name, so the device
  // has decoded it.
  expect(lamp.record).toMatchObject({ aesKey: KEYS.aes_key, accessToken: KEYS.access_token, ssid: 'Gäste' });
  expect((await scanWifiNetworks()).map(({ SSID }) => SSID)).not.toContain(lamp.hostName);
});

it('keeps the traffic bound to a network that is gone, until the app releases it', async () => {
  const lamp = home.device('Dining lamp');
  // This lamp already belongs to the home. After the reset it offers its own Wi-Fi again, which
  // the next line joins.
  await lamp.reset();
  await joinWifi(lamp.hostName, '90731528');
  await forceWifiUsage(true);
  const socket = await connectTcp(DEVICE);
  const closed = new Promise((resolve) => socket.onClose(resolve));
  await lamp.unplug();
  await closed;
  await expect.poll(getWifiName).toBe('Home');
  // The phone is back on the home's Wi-Fi by now, yet requests still fail: the binding outlives
  // the network it was made for, and only the release below ends it.
  await expect(askCloud()).rejects.toThrow('Network Error');
  await forceWifiUsage(false);
  expect((await askCloud()).status).toBe(200);
});

it('reaches the cloud on mobile data, but no device until it is home again', async () => {
  const lamp = { host: home.device('Sofa lamp').address, port: 3333 };
  const socket = await connectTcp(lamp);
  const closed = new Promise((resolve) => socket.onClose(resolve));
  phone.setNetwork({ type: 'cellular' });
  await closed;
  expect((await askCloud()).status).toBe(200);
  await expect(connectTcp(lamp)).rejects.toThrow('Cannot reach');
  expect([await getWifiName(), (await getNetworkState()).ipAddress]).toEqual([null, null]);

  phone.setNetwork({ type: 'wifi' });
  expect(await getWifiName()).toBe('Home');
  (await connectTcp(lamp)).destroy();
  // Leaves Wi-Fi a second time, so that the following lines check joining a network as a way back,
  // and not just the simulated switch.
  phone.setNetwork({ type: 'cellular' });
  await joinWifi('Home', HOME_PASSWORD);
  (await connectTcp(lamp)).destroy();
});

it('sets up a device over Bluetooth, after a first try with a wrong Wi-Fi password', async () => {
  const lamp = await unpack('Hall lamp', '3');
  const steps: number[] = [];
  provisioningEvents.listen((step) => steps.push(step));
  phone.setNetwork({ hasBluetooth: false });
  await expect(espIdf.scanBleDevices('TOVRA')).rejects.toThrow('Bluetooth is switched off');
  phone.setNetwork({ hasBluetooth: true });

  await espIdf.create();
  const [found] = await espIdf.scanBleDevices('TOVRA');
  expect(found?.name).toBe(lamp.hostName);
  await espIdf.connectToBLEDevice(found!.serviceUuid);
  expect(await espIdf.scanBleDevices('TOVRA')).toEqual([]); // a device accepts only one phone at a time
  // A wrong proof is accepted here and is refused only when the first data is sent. It can then be
  // replaced without connecting again.
  await espIdf.setProofOfPossession('abcd1234');
  await expect(espIdf.sendCustomData('pmr-id', 'identify')).rejects.toThrow('proof');
  await espIdf.setProofOfPossession('mofu7305');
  expect(await espIdf.getProofOfPossession()).toBe('mofu7305');

  const { ident } = JSON.parse(await espIdf.sendCustomData('pmr-id', 'identify'));
  expect(ident).toMatchObject({ unit_id: lamp.deviceId, product_id: COLOR_LAMP });
  expect(await espIdf.scanNetworks()).toContainEqual({ ssid: 'Gäste', rssi: -70 });
  // The keys are sent once, before the first try. They must survive the wrong password, as the
  // record is checked for the access token after the second try.
  await espIdf.sendCustomData('pmr-data', JSON.stringify({ backend_host: 'cloud', ...BACKEND, ...KEYS }));
  await espIdf.provisionNetwork('Home', 'guess');
  // The steps are numbers that accumulate over both tries: the wrong password yields 3 and 6, and
  // the right one then adds 3 and 5.
  await expect.poll(() => steps).toEqual([3, 6]);
  expect(JSON.parse(await espIdf.sendCustomData('pmr-ip', 'ip'))).toEqual({ ip: 'not connected' });
  await espIdf.provisionNetwork('Home', HOME_PASSWORD);
  await expect.poll(() => steps).toEqual([3, 6, 3, 5]);
  expect(JSON.parse(await espIdf.sendCustomData('pmr-ip', 'ip'))).toEqual({ ip: lamp.address });
  expect(lamp.record.accessToken).toBe(KEYS.access_token);
  await espIdf.disconnectDevice();
  // Disconnecting also ends access to the proof that was set before: asking for it fails instead
  // of returning the old value.
  await expect(espIdf.getProofOfPossession()).rejects.toThrow('No device');
});
