import { getAllowMultipleVirtualDeviceConnections, getCloudOnly } from '#/core/appSlice';
import { warnS } from '#/core/logging/log';
import { addTrace } from '#/core/logging/trace';
import { dispatch, getState } from '#/core/store/storeAccess';
import { getOnboardingMode } from '#/devices/connectionsSlice';
import { type DeviceRecord, getDeviceById } from '#/devices/devicesSlice';
import { onAppStateChange } from '#/platform/appState';
import type { TcpSocket } from '#/platform/tcp';
import { ClientVariants } from '../clients/clientOptions';
import { createClient } from '../clients/createClient';
import type { DeviceClient } from '../clients/deviceClient';
import type { DisconnectOptions } from '../clients/disconnectReason';
import { ConnectionStatus, ConnectionType } from '../connections/connection';
import { beginHandshake, connectAtHome, findLinkAtHome } from '../connections/connectionRules';
import { useConnectionStore } from '../connections/connectionStore';
import { connectionTimes } from '../connectionTimes';
import { repeatBroadcastSignal } from '../discovery/broadcastSagas';
import { clientBasics } from './clientBasics';
import type { CloudConnections } from './cloudConnections';
import { followStore } from './followStore';
import { leaveHome } from './leaveHome';
import { reportInstalledFirmware } from './reportInstalledFirmware';
import { type Ident, type Keys, shakeHands } from './shakeHands';
import type { Surroundings } from './surroundings';
import { closeTcpServer, getTcpServer } from './tcpServer';

const trace = (title: string, data: Record<string, unknown> = {}) =>
  addTrace('LocalTCPConnectionManager', { title, data });

/**
 * Devices of the first generation are not connected to: they hear the app and connect to it. Lets
 * them in until the returned function is called.
 */
export function listenForDevices(surroundings: Surroundings, cloud: CloudConnections): () => void {
  async function handleDisconnect(client: DeviceClient, options?: DisconnectOptions): Promise<void> {
    if (!(await leaveHome(client, options, cloud))) return;
    dispatch(repeatBroadcastSignal({ repeat: 15, interval: connectionTimes.call }));
  }

  /**
   * One link an address. A device that was switched off and on comes back before anybody noticed
   * that it had gone: a ping tells, and then it is called again.
   */
  function isTaken(address: string): boolean {
    if (getAllowMultipleVirtualDeviceConnections(getState())) return false;
    const { getConnections } = useConnectionStore.getState();
    const holders = Object.values(getConnections()).filter(
      ({ type, ipAddress }) => type === ConnectionType.local && ipAddress === address,
    );
    return holders.some(({ localDeviceId, status }) => {
      if (status === ConnectionStatus.connecting) return true;
      const client = findLinkAtHome(localDeviceId);
      if (client && !client.isPinging) void client.ping();
      return !!client;
    });
  }

  function accept(socket: TcpSocket): void {
    const { address } = socket.ends.remote;
    trace(`socketListener invoked: ${address}`);
    if (getCloudOnly(getState()) || isTaken(address)) {
      trace(`Already have a connection on that ip: ${address}`);
      socket.destroy();
      return;
    }
    let ident: Ident | undefined;
    let takeBack = () => {};
    const findDevice = () => getDeviceById(ident?.unit_id)(getState());
    shakeHands(socket, {
      identified(found) {
        ident = found;
        const device = findDevice();
        trace('PacketType.PLAIN', { ident: found, isKnown: !!device });
        if (!device) return false;
        takeBack = beginHandshake(device.localDeviceId, address);
        return true;
      },
      agreed(keys) {
        const device = findDevice();
        if (device) return connect(device, socket, keys, ident?.fw_version);
        takeBack(); // removed while it connected
        socket.destroy();
      },
      failed(error) {
        takeBack();
        trace('socketListener close handler', { address, error: error?.message });
        if (error) warnS('ConnectionProvider - socket', error.name, error.message);
      },
    });
  }

  function connect(device: DeviceRecord, socket: TcpSocket, keys: Keys, version: string | undefined): void {
    const ipAddress = socket.ends.remote.address;
    trace('new client', { localDeviceId: device.localDeviceId, version });
    const client = createClient({
      ...clientBasics(surroundings),
      ...keys,
      variant: ClientVariants.LOCAL_TCP,
      device,
      nativeClient: socket,
      onDisconnect: (_device, options, ended) => void handleDisconnect(ended, options),
      ipAddress,
      fallBackApi: surroundings.cloudApi(),
    });
    connectAtHome(client, ipAddress);
    void client.request();
    reportInstalledFirmware(device, version, surroundings.showToast);
  }

  function callDevices(): void {
    void getTcpServer(accept);
    dispatch(repeatBroadcastSignal());
  }

  callDevices();
  const stops = [
    onAppStateChange((state) => {
      if (state === 'active' && getOnboardingMode(getState()) === 'idle') callDevices();
    }),
    // A set-up closes the server while it needs the phone for itself.
    followStore(getOnboardingMode, (mode) => {
      trace(`Onboarding mode ${mode}`);
      if (mode === 'start-listener') void getTcpServer(accept);
      if (mode === 'idle') callDevices();
    }),
  ];
  return () => {
    for (const stop of stops) stop();
    void closeTcpServer();
  };
}
