/*
 * Lets the app's own discovery and client code talk to simulated lamps over real sockets. For an
 * old lamp, the phone listens on a TCP port and broadcasts calls until the lamp connects and the
 * handshake yields the keys for a client. A newer lamp announces itself instead, and its client
 * uses the announced address. Both ways begin by plugging in a lamp, which is remembered so that
 * closing the network can shut it down.
 */
import { vi } from 'vitest';
import { accountSlice } from '#/core/account/accountSlice';
import { createTestStore } from '#/core/store/testing/createTestStore';
import { createDeferred } from '#/core/testing/createDeferred';
import { connectionsSlice } from '#/devices/connectionsSlice';
import { type DeviceRecord, deviceActions, devicesSlice } from '#/devices/devicesSlice';
import { wifiSlice } from '#/devices/wifiSlice';
import type { MdnsService } from '#/platform/mdns';
import { listenTcp, type TcpSocket } from '#/platform/tcp';
import { startTestPhone } from '#/platform/testing/startTestPhone';
import { HomeClock } from '../../../simulated-home/clock';
import { DeviceLinks } from '../../../simulated-home/cloud/deviceLinks';
import { CallBackLink } from '../../../simulated-home/devices/callBackLink';
import { MdnsResponder } from '../../../simulated-home/devices/mdnsResponder';
import { RestLink } from '../../../simulated-home/devices/restLink';
import { SimulatedDevice } from '../../../simulated-home/devices/simulatedDevice';
import { createRecord } from '../../../simulated-home/household';
import { testSubnet } from '../../../simulated-home/testing/testSubnet';
import { WifiNetworks } from '../../../simulated-home/wireless/wifiNetworks';
import { ClientVariants } from '../clients/clientOptions';
import { createClient } from '../clients/createClient';
import type { DeviceClient } from '../clients/deviceClient';
import { applyClientEvent } from '../connections/applyClientEvent';
import { broadcastSagas, repeatBroadcastSignal } from '../discovery/broadcastSagas';
import { mdnsDiscoveryService } from '../discovery/mdnsDiscoveryService';
import { localRestApi } from '../localRest/localRestServices';
import { performHandshake } from '../managers/performHandshake';
import { TCP_LISTEN_PORT } from '../ports';

// Vitest moves this call above the imports, so the app's modules already load the replacement. It
// returns an empty function, so that callers can still unsubscribe.
vi.mock('#/platform/appState', () => ({ onAppStateChange: () => () => {} })); // no page is open here

/** Starts a phone with the app in a network of real sockets, to which tests add simulated lamps. */
export async function startRealNetwork() {
  const phone = await startTestPhone();
  const store = createTestStore([accountSlice, connectionsSlice, devicesSlice, wifiSlice]);
  // Has to run before the first broadcast is requested, because a saga misses actions that were
  // dispatched before it listened.
  const broadcasting = store.runSaga(broadcastSagas);
  const clock = new HomeClock({ ticksOnlyWhenAdvanced: true });
  const announcer = new MdnsResponder();
  const subnet = testSubnet();
  const devices: SimulatedDevice[] = [];

  // What the clients of both generations have in common. Messages for the cloud go nowhere, while
  // events from the lamp are applied by the app's own code.
  const clientBasics = (device: SimulatedDevice) => ({
    device: device.record as DeviceRecord,
    wsClient: { emit: () => {} },
    onDisconnect: () => {},
    storeDispatcher: applyClientEvent,
  });

  /** Adds a lamp with this state to the network and to the app, and plugs it in. */
  async function plugIn(
    product: Pick<DeviceRecord, 'productId'> & { hardwareRevision: string },
    state: Parameters<SimulatedDevice['change']>[0] = {},
  ): Promise<SimulatedDevice> {
    // The first lamp gets the subnet's address 1, the second one address 2. Nothing is awaited
    // between counting the devices and adding the new one, so lamps that are plugged in in
    // parallel don't get the same address.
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
    // Revision 1 opens the connection to the phone itself. Any other revision gets a REST link,
    // which also needs the responder for its announcements.
    const connectsToPhones = product.hardwareRevision === '1';
    device.links.push(connectsToPhones ? new CallBackLink(device) : new RestLink(device, announcer));
    devices.push(device);
    // The app has to know the lamp, and the lamp has to have its state, before it is plugged in,
    // because the two may be in contact from then on.
    store.dispatch(deviceActions.addDevice(record as DeviceRecord));
    device.change(state);
    await device.plugIn();
    return device;
  }

  /** Broadcasts calls until this lamp has connected to the phone and completed the handshake. */
  async function callUntilConnected(lamp: SimulatedDevice) {
    const { promise: connection, resolve: connected } = createDeferred<{
      client: DeviceClient;
      socket: TcpSocket;
    }>();
    const server = await listenTcp(TCP_LISTEN_PORT, (socket) =>
      performHandshake(socket, {
        // Other lamps in the network may answer the same broadcast, so only the connection with
        // the expected id is accepted.
        identified: ({ unit_id }) => unit_id === lamp.deviceId,
        agreed(keys) {
          const client = createClient({
            ...clientBasics(lamp),
            ...keys,
            variant: ClientVariants.LOCAL_TCP,
            nativeClient: socket,
            ipAddress: socket.ends.remote.address,
          });
          // If the lamp connects more than once, the first completed handshake counts, because a
          // promise keeps its first result.
          connected({ socket, client });
        },
        // Leaves the promise pending, so that a later connection can still succeed. If none does,
        // the wait has no time limit of its own.
        failed: () => {},
      }),
    );
    // The server already listens at this point, so a lamp that reacts to the very first call finds
    // the port open.
    store.dispatch(repeatBroadcastSignal({ repeat: 30, interval: 100 }));
    try {
      // Without "await", the finally block would close the server at once, before the lamp could
      // connect.
      return await connection;
    } finally {
      await server.close(); // the connection stays open
    }
  }

  /** Scans the network until the lamp's announcement has arrived. */
  async function scanUntilAnnounced({ deviceId }: SimulatedDevice): Promise<MdnsService> {
    const announcement = new Promise<MdnsService>((resolve) => {
      // Registers before the scan starts, so that a quick announcement isn't missed. Lamps that
      // were plugged in earlier may answer too, hence the check of the id.
      mdnsDiscoveryService.registerScan((service) => {
        if (service.txt.localDeviceId === deviceId) resolve(service);
      });
    });
    mdnsDiscoveryService.scanNetworkWithTimeOut();
    try {
      return await announcement;
    } finally {
      mdnsDiscoveryService.stopScan();
    }
  }

  return {
    /** Plugs in a first-generation lamp, and waits until it has connected to the phone. */
    async connectOldLamp() {
      const lamp = await plugIn({ productId: '@tovra.lighting.cw-ww.e27', hardwareRevision: '1' });
      return { lamp, ...(await callUntilConnected(lamp)) };
    },

    /** Plugs in a newer lamp with this state, and waits until it has announced its address to the phone. */
    async findNewLamp(state: Parameters<SimulatedDevice['change']>[0] = {}) {
      const product = { productId: '@tovra.lighting.rgb-cw-ww.e27', hardwareRevision: '3' };
      const lamp = await plugIn(product, state);
      const announcement = await scanUntilAnnounced(lamp);
      // Needs no keys from a handshake, unlike the client of an old lamp. The address comes from
      // the announcement and not from the lamp, so a wrong announcement shows up in the tests.
      const client = createClient({
        ...clientBasics(lamp),
        variant: ClientVariants.LOCAL_REST,
        nativeClient: localRestApi,
        ipAddress: announcement.addresses[0]!,
      });
      return { lamp, announcement, client };
    },

    // Ends the broadcasts first, so that no lamp is called while it shuts down. The responder
    // closes after the devices because the links of newer lamps use it, and the phone closes last.
    async close(): Promise<void> {
      broadcasting.cancel();
      for (const device of devices) await device.close();
      announcer.close();
      clock.stop();
      await phone.close();
    },
  };
}
