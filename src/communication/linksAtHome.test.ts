import type { Task } from 'redux-saga';
import { afterAll, beforeAll, expect, it, vi } from 'vitest';
import { accountSlice } from '#/core/account/accountSlice';
import { createTestStore } from '#/core/store/testing/createTestStore';
import { connectionsSlice } from '#/devices/connectionsSlice';
import { type DeviceRecord, deviceActions, devicesSlice } from '#/devices/devicesSlice';
import { wifiSlice } from '#/devices/wifiSlice';
import type { MdnsService } from '#/platform/mdns';
import { listenTcp, type TcpSocket } from '#/platform/tcp';
import { startTestPhone, type TestPhone } from '#/platform/testing/startTestPhone';
import { HomeClock } from '../../simulated-home/clock';
import { DeviceLinks } from '../../simulated-home/cloud/deviceLinks';
import { CallBackLink } from '../../simulated-home/devices/callBackLink';
import { MdnsResponder } from '../../simulated-home/devices/mdnsResponder';
import { RestLink } from '../../simulated-home/devices/restLink';
import { SimulatedDevice } from '../../simulated-home/devices/simulatedDevice';
import { createRecord } from '../../simulated-home/household';
import { testSubnet } from '../../simulated-home/testing/testSubnet';
import { WifiNetworks } from '../../simulated-home/wireless/wifiNetworks';
import { ClientVariants } from './clients/clientOptions';
import { createClient } from './clients/createClient';
import type { DeviceClient } from './clients/deviceClient';
import { applyClientEvent } from './connections/applyClientEvent';
import { useConnectionStore } from './connections/connectionStore';
import { useDeviceStateStore } from './connections/deviceStateStore';
import { broadcastSagas, repeatBroadcastSignal } from './discovery/broadcastSagas';
import { mdnsDiscoveryService } from './discovery/mdnsDiscoveryService';
import { readAnnouncedState } from './discovery/readAnnouncedState';
import { localRestApi } from './localRest/localRestServices';
import { performHandshake } from './managers/performHandshake';
import { TCP_LISTEN_PORT } from './ports';

vi.mock('#/platform/appState', () => ({ onAppStateChange: () => () => {} }));

const store = createTestStore([accountSlice, connectionsSlice, devicesSlice, wifiSlice]);

let phone: TestPhone;
let task: Task;
const clock = new HomeClock({ ticksOnlyWhenAdvanced: true });
const announcer = new MdnsResponder();
const devices: SimulatedDevice[] = [];
const subnet = testSubnet();
beforeAll(async () => {
  phone = await startTestPhone();
  task = store.runSaga(broadcastSagas);
});
afterAll(async () => {
  task.cancel();
  mdnsDiscoveryService.stopScan();
  for (const device of devices) await device.close();
  announcer.close();
  clock.stop();
  await phone.close();
});

/** Adds a device to the home and to the app, and switches it on. */
async function plugIn(productId: string, hardwareRevision: string): Promise<SimulatedDevice> {
  const address = `${subnet}.${devices.length + 1}`;
  const firmwareVersion = 'V1.1.1.310';
  const record = createRecord(subnet, { name: address, productId, hardwareRevision, firmwareVersion });
  const device = new SimulatedDevice({
    record,
    address,
    clock,
    memory: undefined,
    wifiNetworks: new WifiNetworks(),
    cloudLinks: new DeviceLinks(),
    cloudCertificate: '',
    log: () => {},
    onMemoryChange: () => {},
    onRecordChange: () => {},
  });
  device.links.push(hardwareRevision === '1' ? new CallBackLink(device) : new RestLink(device, announcer));
  devices.push(device);
  store.dispatch(deviceActions.addDevice(record as DeviceRecord));
  await device.plugIn();
  return device;
}

const wsClient = { emit: () => {} };
const stateOf = (localDeviceId: string) => useDeviceStateStore.getState().deviceState[localDeviceId];

interface Link {
  socket: TcpSocket;
  client: DeviceClient;
}

/** Shakes hands with a device that the app knows. Devices of other simulated homes on this machine are ignored. */
function greet(socket: TcpSocket, connected: (link: Link) => void): void {
  let device: DeviceRecord | undefined;
  performHandshake(socket, {
    identified({ unit_id }) {
      device = store.getState().devices[unit_id];
      return !!device;
    },
    agreed(keys) {
      const client = createClient({
        ...keys,
        variant: ClientVariants.LOCAL_TCP,
        device: device!,
        nativeClient: socket,
        wsClient,
        onDisconnect: () => {},
        storeDispatcher: applyClientEvent,
        ipAddress: socket.ends.remote.address,
      });
      connected({ socket, client });
    },
    failed: () => {},
  });
}

it('a first-generation lamp connects when called, and gets every command, even if the link is closed at once', async () => {
  const lamp = await plugIn('@tovra.lighting.cw-ww.e27', '1');
  let connected = (_link: Link) => {};
  const link = new Promise<Link>((resolve) => {
    connected = resolve;
  });
  const server = await listenTcp(TCP_LISTEN_PORT, (socket) => greet(socket, connected));
  store.dispatch(repeatBroadcastSignal({ repeat: 30, interval: 100 }));
  const { socket, client } = await link;
  const { setConnection, removeConnection } = useConnectionStore.getState();
  setConnection({ localDeviceId: lamp.deviceId, type: 'local', status: 'connected', client });

  await client.request();
  await vi.waitFor(() => expect(stateOf(lamp.deviceId)).toMatchObject({ status: 'off', mode: 'cct' }));
  await client.send({ type: 'request', status: 'on' });
  await vi.waitFor(() => expect(lamp.state.status).toBe('on'));
  expect(lamp.journal.list('request').at(-1)?.body).toEqual({
    type: 'request',
    status: 'on',
    ts: expect.any(Number),
  });
  lamp.change({ status: 'off' });
  await vi.waitFor(() => expect(stateOf(lamp.deviceId)?.status).toBe('off'));

  void client.send({ type: 'factory_reset' });
  removeConnection(lamp.deviceId);
  await vi.waitFor(() => expect(lamp.journal.list('factory_reset')).toHaveLength(1));
  await vi.waitFor(() => expect(socket.isClosed).toBe(true));
  await server.close();
});

it('a newer lamp is found by its announcement, which contains its state, and applies commands', async () => {
  const lamp = await plugIn('@tovra.lighting.rgb-cw-ww.e27', '3');
  lamp.change({ color: { red: 10, green: 20, blue: 30 } });
  const found = await new Promise<MdnsService>((resolve) => {
    mdnsDiscoveryService.registerScan((service) => {
      if (service.txt.localDeviceId === lamp.deviceId) resolve(service);
    });
  });
  expect(found.addresses[0]).toBe(lamp.address);
  expect(await readAnnouncedState(found.txt.state, lamp.record.aesKey)).toMatchObject({
    type: 'status',
    mode: 'rgb',
    color: { red: 10, green: 20, blue: 30 },
  });

  const client = createClient({
    variant: ClientVariants.LOCAL_REST,
    device: lamp.record as DeviceRecord,
    nativeClient: localRestApi,
    wsClient,
    onDisconnect: () => {},
    storeDispatcher: applyClientEvent,
    ipAddress: found.addresses[0],
  });
  await client.send({ type: 'request', status: 'on' });
  expect(lamp.state.status).toBe('on');
  expect(lamp.journal.list('request')).toHaveLength(1);
  await client.request();
  expect(stateOf(lamp.deviceId)).toMatchObject({ status: 'on', mode: 'rgb', fwversion: 'V1.1.1.310' });
});
