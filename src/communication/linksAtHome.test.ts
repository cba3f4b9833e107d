import { afterAll, afterEach, beforeAll, beforeEach, describe, expect, it, vi } from 'vitest';
import type { MdnsService } from '#/platform/mdns';
import type { SimulatedDevice } from '../../simulated-home/devices/simulatedDevice';
import type { DeviceClient } from './clients/deviceClient';
import { useDeviceStateStore } from './connections/deviceStateStore';
import { mdnsDiscoveryService } from './discovery/mdnsDiscoveryService';
import { readAnnouncedState } from './discovery/readAnnouncedState';
import { type AcceptedLink, startRealNetwork } from './testing/startRealNetwork';

vi.mock('#/platform/appState', () => ({ onAppStateChange: () => () => {} })); // no page is open here

/** Contains a phone and simulated lamps. They communicate over real sockets. */
let network: Awaited<ReturnType<typeof startRealNetwork>>;
beforeAll(async () => {
  network = await startRealNetwork();
});
afterAll(() => network.close());

const shownState = ({ deviceId }: SimulatedDevice) => useDeviceStateStore.getState().deviceState[deviceId];

// The app calls such a lamp with a broadcast. The lamp then connects to the phone.
describe('a first-generation lamp', () => {
  let lamp: SimulatedDevice;
  /** The app's end of the connection. */
  let client: DeviceClient;
  let socketOfPhone: AcceptedLink['socket'];
  let stopListening: AcceptedLink['stopListening'];

  beforeEach(async () => {
    lamp = await network.plugIn({ productId: '@tovra.lighting.cw-ww.e27', hardwareRevision: '1' });
    ({ client, socket: socketOfPhone, stopListening } = await network.callUntilConnected(lamp));
  });
  afterEach(() => stopListening());

  it('sends its state on request', async () => {
    await client.request();

    await vi.waitFor(() => expect(shownState(lamp)).toMatchObject({ status: 'off', mode: 'cct' }));
  });

  it('carries out a command', async () => {
    await client.send({ type: 'request', status: 'on' });

    await vi.waitFor(() => expect(lamp.state.status).toBe('on'));
    const timeOfCommand = expect.any(Number);
    expect(lamp.journal.list('request')).toEqual([
      expect.objectContaining({ body: { type: 'request', status: 'on', ts: timeOfCommand } }),
    ]);
  });

  it('reports its own changes', async () => {
    lamp.change({ status: 'on' });

    await vi.waitFor(() => expect(shownState(lamp)?.status).toBe('on'));
  });

  it('still receives a command if the app closes the connection right after sending it', async () => {
    void client.send({ type: 'factory_reset' });
    client.release(); // closes the connection

    await vi.waitFor(() => expect(lamp.journal.list('factory_reset')).toHaveLength(1));
    await vi.waitFor(() => expect(socketOfPhone.isClosed).toBe(true));
  });
});

// Such a lamp announces its address. The app then sends its requests there.
describe('a newer lamp', () => {
  const orange = { red: 255, green: 90, blue: 0 };
  let lamp: SimulatedDevice;
  let announcement: MdnsService;
  /** Sends the app's requests to the lamp. */
  let client: DeviceClient;

  beforeEach(async () => {
    const product = { productId: '@tovra.lighting.rgb-cw-ww.e27', hardwareRevision: '3' };
    lamp = await network.plugIn(product, { color: orange });
    announcement = await network.scanUntilAnnounced(lamp);
    client = network.createRequestClient(lamp, announcement.addresses[0]!);
  });
  afterEach(() => mdnsDiscoveryService.stopScan());

  it('announces its address and its state', async () => {
    expect(announcement.addresses[0]).toBe(lamp.address);
    expect(await readAnnouncedState(announcement.txt.state, lamp.record.aesKey)).toMatchObject({
      type: 'status',
      mode: 'rgb',
      color: orange,
    });
  });

  it('carries out a command, which it receives once', async () => {
    await client.send({ type: 'request', status: 'on' });

    expect(lamp.state.status).toBe('on');
    expect(lamp.journal.list('request')).toHaveLength(1);
  });

  it('sends its state on request', async () => {
    await client.request();

    expect(shownState(lamp)).toMatchObject({ status: 'off', mode: 'rgb', fwversion: 'V1.1.1.310' });
  });
});
