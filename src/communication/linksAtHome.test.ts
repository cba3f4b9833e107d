import type { Task } from 'redux-saga';
import { afterAll, afterEach, beforeAll, beforeEach, describe, expect, it, vi } from 'vitest';
import { accountSlice } from '#/core/account/accountSlice';
import { createTestStore } from '#/core/store/testing/createTestStore';
import { connectionsSlice } from '#/devices/connectionsSlice';
import { type DeviceRecord, deviceActions, devicesSlice } from '#/devices/devicesSlice';
import { wifiSlice } from '#/devices/wifiSlice';
import type { MdnsService } from '#/platform/mdns';
import { listenTcp, type TcpServer, type TcpSocket } from '#/platform/tcp';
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
const shownState = ({ deviceId }: SimulatedDevice) => useDeviceStateStore.getState().deviceState[deviceId];

describe('a first-generation lamp, which connects when the app calls it,', () => {
  let lamp: SimulatedDevice;
  let link: Link;

  beforeEach(async () => {
    lamp = await plugIn({ productId: '@tovra.lighting.cw-ww.e27', hardwareRevision: '1' });
    link = await callAndConnect(lamp);
  });
  afterEach(() => link.server.close());

  it('sends its state on request', async () => {
    await link.client.request();

    await vi.waitFor(() => expect(shownState(lamp)).toMatchObject({ status: 'off', mode: 'cct' }));
  });

  it('applies a command', async () => {
    await link.client.send({ type: 'request', status: 'on' });

    await vi.waitFor(() => expect(lamp.state.status).toBe('on'));
    expect(lamp.journal.list('request').at(-1)?.body).toEqual({
      type: 'request',
      status: 'on',
      ts: expect.any(Number),
    });
  });

  it('reports its own changes', async () => {
    lamp.change({ status: 'on' });

    await vi.waitFor(() => expect(shownState(lamp)?.status).toBe('on'));
  });

  it('still gets a command if the link is closed immediately after it', async () => {
    const { setConnection, removeConnection } = useConnectionStore.getState();
    const { client, socket } = link;
    setConnection({ localDeviceId: lamp.deviceId, type: 'local', status: 'connected', client });

    void client.send({ type: 'factory_reset' });
    removeConnection(lamp.deviceId);

    await vi.waitFor(() => expect(lamp.journal.list('factory_reset')).toHaveLength(1));
    await vi.waitFor(() => expect(socket.isClosed).toBe(true));
  });
});

describe('a newer lamp, which announces itself,', () => {
  let lamp: SimulatedDevice;
  let announcement: MdnsService;

  beforeEach(async () => {
    lamp = await plugIn({ productId: '@tovra.lighting.rgb-cw-ww.e27', hardwareRevision: '3' });
    lamp.change({ color: { red: 10, green: 20, blue: 30 } });
    announcement = await scanFor(lamp);
  });
  afterEach(() => mdnsDiscoveryService.stopScan());

  it('is found with its address and its state', async () => {
    expect(announcement.addresses[0]).toBe(lamp.address);
    expect(await readAnnouncedState(announcement.txt.state, lamp.record.aesKey)).toMatchObject({
      type: 'status',
      mode: 'rgb',
      color: { red: 10, green: 20, blue: 30 },
    });
  });

  it('applies a command, and sends its state on request', async () => {
    const client = createClient({
      variant: ClientVariants.LOCAL_REST,
      device: lamp.record as DeviceRecord,
      nativeClient: localRestApi,
      wsClient: { emit: () => {} },
      onDisconnect: () => {},
      storeDispatcher: applyClientEvent,
      ipAddress: announcement.addresses[0],
    });

    await client.send({ type: 'request', status: 'on' });
    expect(lamp.state.status).toBe('on');
    expect(lamp.journal.list('request')).toHaveLength(1);

    await client.request();
    expect(shownState(lamp)).toMatchObject({ status: 'on', mode: 'rgb', fwversion: 'V1.1.1.310' });
  });
});

let phone: TestPhone;
let broadcasting: Task;
const clock = new HomeClock({ ticksOnlyWhenAdvanced: true });
const announcer = new MdnsResponder();
const subnet = testSubnet();
const devices: SimulatedDevice[] = [];

beforeAll(async () => {
  phone = await startTestPhone();
  broadcasting = store.runSaga(broadcastSagas);
});
afterAll(async () => {
  broadcasting.cancel();
  for (const device of devices) await device.close();
  announcer.close();
  clock.stop();
  await phone.close();
});

/** Adds a device to the home and to the app, and switches it on. */
async function plugIn(product: Pick<DeviceRecord, 'productId'> & { hardwareRevision: string }) {
  const address = `${subnet}.${devices.length + 1}`;
  const record = createRecord(subnet, { ...product, name: address, firmwareVersion: 'V1.1.1.310' });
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
  const connectsToPhones = product.hardwareRevision === '1';
  device.links.push(connectsToPhones ? new CallBackLink(device) : new RestLink(device, announcer));
  devices.push(device);
  store.dispatch(deviceActions.addDevice(record as DeviceRecord));
  await device.plugIn();
  return device;
}

interface Link {
  server: TcpServer;
  socket: TcpSocket;
  client: DeviceClient;
}

/** Calls the devices at home until this one has connected to the phone and completed the handshake. */
async function callAndConnect(device: SimulatedDevice): Promise<Link> {
  let connected = (_link: Omit<Link, 'server'>) => {};
  const link = new Promise<Omit<Link, 'server'>>((resolve) => {
    connected = resolve;
  });
  const server = await listenTcp(TCP_LISTEN_PORT, (socket) =>
    performHandshake(socket, {
      identified: ({ unit_id }) => unit_id === device.deviceId,
      agreed(keys) {
        const client = createClient({
          ...keys,
          variant: ClientVariants.LOCAL_TCP,
          device: device.record as DeviceRecord,
          nativeClient: socket,
          wsClient: { emit: () => {} },
          onDisconnect: () => {},
          storeDispatcher: applyClientEvent,
          ipAddress: socket.ends.remote.address,
        });
        connected({ socket, client });
      },
      failed: () => {},
    }),
  );
  store.dispatch(repeatBroadcastSignal({ repeat: 30, interval: 100 }));
  return { server, ...(await link) };
}

/** Scans the network until the device's announcement has arrived. */
async function scanFor({ deviceId }: SimulatedDevice): Promise<MdnsService> {
  const announcement = new Promise<MdnsService>((resolve) => {
    mdnsDiscoveryService.registerScan((service) => {
      if (service.txt.localDeviceId === deviceId) resolve(service);
    });
  });
  mdnsDiscoveryService.scanNetworkWithTimeOut();
  return announcement;
}
