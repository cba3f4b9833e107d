import { accountSlice } from '#/core/account/accountSlice';
import { createTestStore } from '#/core/store/testing/createTestStore';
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

/** A device's own connection to the phone. */
export interface AcceptedLink {
  client: DeviceClient;
  socket: TcpSocket;
  /** Lets other devices connect to the phone. */
  stopListening(): Promise<void>;
}

/** Starts a phone in a network of real sockets, to which tests add simulated devices. */
export async function startRealNetwork() {
  const phone = await startTestPhone();
  const store = createTestStore([accountSlice, connectionsSlice, devicesSlice, wifiSlice]);
  const broadcasting = store.runSaga(broadcastSagas);
  const clock = new HomeClock({ ticksOnlyWhenAdvanced: true });
  const announcer = new MdnsResponder();
  const subnet = testSubnet();
  const devices: SimulatedDevice[] = [];

  const clientBasics = (device: SimulatedDevice) => ({
    device: device.record as DeviceRecord,
    wsClient: { emit: () => {} },
    onDisconnect: () => {},
    storeDispatcher: applyClientEvent,
  });

  return {
    /** Adds a device with this state to the network and to the app, and plugs it in. */
    async plugIn(
      product: Pick<DeviceRecord, 'productId'> & { hardwareRevision: string },
      state: Parameters<SimulatedDevice['change']>[0] = {},
    ) {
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
      device.change(state);
      await device.plugIn();
      return device;
    },

    /** Broadcasts calls until this device has connected to the phone and completed the handshake. */
    async callUntilConnected(device: SimulatedDevice): Promise<AcceptedLink> {
      let connected = (_link: Pick<AcceptedLink, 'client' | 'socket'>) => {};
      const link = new Promise<Pick<AcceptedLink, 'client' | 'socket'>>((resolve) => {
        connected = resolve;
      });
      const server = await listenTcp(TCP_LISTEN_PORT, (socket) =>
        performHandshake(socket, {
          identified: ({ unit_id }) => unit_id === device.deviceId,
          agreed(keys) {
            const client = createClient({
              ...clientBasics(device),
              ...keys,
              variant: ClientVariants.LOCAL_TCP,
              nativeClient: socket,
              ipAddress: socket.ends.remote.address,
            });
            connected({ socket, client });
          },
          failed: () => {},
        }),
      );
      store.dispatch(repeatBroadcastSignal({ repeat: 30, interval: 100 }));
      return { ...(await link), stopListening: () => server.close() };
    },

    /** Scans the network until the device's announcement has arrived. */
    async scanUntilAnnounced({ deviceId }: SimulatedDevice): Promise<MdnsService> {
      const announcement = new Promise<MdnsService>((resolve) => {
        mdnsDiscoveryService.registerScan((service) => {
          if (service.txt.localDeviceId === deviceId) resolve(service);
        });
      });
      mdnsDiscoveryService.scanNetworkWithTimeOut();
      return announcement;
    },

    /** Creates a client that sends requests to a device's server. */
    createRequestClient: (device: SimulatedDevice, ipAddress: string) =>
      createClient({
        ...clientBasics(device),
        variant: ClientVariants.LOCAL_REST,
        nativeClient: localRestApi,
        ipAddress,
      }),

    async close(): Promise<void> {
      broadcasting.cancel();
      for (const device of devices) await device.close();
      announcer.close();
      clock.stop();
      await phone.close();
    },
  };
}
