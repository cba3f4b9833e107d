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
import { ConnectionType } from '../connections/connection';
import { beginHandshake, connectAtHome, findLinkAtHome } from '../connections/connectionRules';
import { useConnectionStore } from '../connections/connectionStore';
import { connectionTimeouts } from '../connectionTimeouts';
import { callDevice, repeatBroadcastSignal } from '../discovery/broadcastSagas';
import { clientBasics } from './clientBasics';
import type { CloudConnections } from './cloudConnections';
import { fallBackToCloud } from './fallBackToCloud';
import { followStore } from './followStore';
import type { ManagerDependencies } from './managerDependencies';
import { createMitmDetector } from './mitmDetector';
import { type Ident, type Keys, performHandshake } from './performHandshake';
import { reportInstalledFirmware } from './reportInstalledFirmware';
import { closeTcpServer, getTcpServer } from './tcpServer';

const trace = (title: string, data: Record<string, unknown> = {}) =>
  addTrace('LocalTCPConnectionManager', { title, data });

/**
 * Accepts connections from devices of the first generation. The app can't connect to them, so it broadcasts a call, and
 * they connect to the app. Returns a function that stops this.
 */
export function listenForDevices(dependencies: ManagerDependencies, cloud: CloudConnections): () => void {
  async function handleDisconnect(client: DeviceClient, options?: DisconnectOptions): Promise<void> {
    if (!(await fallBackToCloud(client, options, cloud))) return;
    callAgain();
  }

  const callAgain = () =>
    void dispatch(repeatBroadcastSignal({ repeat: 15, interval: connectionTimeouts.call }));

  const mitmDetector = createMitmDetector(callAgain);

  /** Addresses of connections that claim to be from a device of the home, but haven't proved it yet. */
  const unverifiedAddresses = new Set<string>();

  /**
   * Whether an address already has a connection. Only one is allowed. After a power cycle, a device may reconnect
   * before its old connection has timed out. Then the new connection is refused and the old one is pinged. If there is
   * no response, the old one is closed, and the device is called again.
   */
  function isInUse(address: string): boolean {
    if (getAllowMultipleVirtualDeviceConnections(getState())) return false;
    const { getConnections } = useConnectionStore.getState();
    const holders = Object.values(getConnections()).filter(
      ({ type, ipAddress }) => type === ConnectionType.local && ipAddress === address,
    );
    return unverifiedAddresses.has(address) || holders.some(({ localDeviceId }) => testLink(localDeviceId));
  }

  /** Returns whether a device has a link at home. Also pings the device, which closes a broken link. */
  function testLink(localDeviceId: string): boolean {
    const client = findLinkAtHome(localDeviceId);
    if (client && !client.isPinging) void client.ping();
    return !!client;
  }

  function accept(socket: TcpSocket): void {
    const { address } = socket.ends.remote;
    trace(`socketListener invoked: ${address}`);
    if (getCloudOnly(getState()) || isInUse(address)) {
      trace(`Already have a connection on that ip: ${address}`);
      socket.destroy();
      return;
    }
    let ident: Ident | undefined;
    let cancelVerification = () => {};
    const findDevice = () => getDeviceById(ident?.unit_id)(getState());
    performHandshake(socket, {
      identified(found) {
        ident = found;
        const device = findDevice();
        trace('PacketType.PLAIN', { ident: found, isKnown: !!device });
        if (!device) return false;
        if (mitmDetector.isSuspected(device)) {
          socket.destroy();
          return false;
        }
        cancelVerification = startVerification(device, address);
        return true;
      },
      agreed(keys) {
        const device = findDevice();
        if (device) return connect(device, socket, keys, ident?.fw_version, cancelVerification);
        cancelVerification(); // the device was removed during the handshake
        socket.destroy();
      },
      failed(error) {
        cancelVerification();
        trace('socketListener close handler', { address, error: error?.message });
        if (error) warnS('ConnectionProvider - socket', error.name, error.message);
      },
    });
  }

  /** Starts to verify a connection that claims to be from this device. Returns the function to call if that fails. */
  function startVerification({ localDeviceId }: DeviceRecord, address: string): () => void {
    unverifiedAddresses.add(address);
    testLink(localDeviceId); // closes the dead link that a device leaves behind when its address changes
    const undoHandshake = beginHandshake(localDeviceId, address);
    return () => {
      unverifiedAddresses.delete(address);
      undoHandshake();
      if (findLinkAtHome(localDeviceId)) return;
      void cloud.initCloudConnection({ localDeviceId });
      callAgain();
    };
  }

  function connect(
    device: DeviceRecord,
    socket: TcpSocket,
    keys: Keys,
    version: string | undefined,
    cancelVerification: () => void,
  ): void {
    const ipAddress = socket.ends.remote.address;
    const { localDeviceId } = device;
    let isAuthenticated = false;
    const client = createClient({
      ...clientBasics(dependencies),
      ...keys,
      variant: ClientVariants.LOCAL_TCP,
      device,
      nativeClient: socket,
      async onAuthenticated() {
        const hasRival = await mitmDetector.answersElsewhere(localDeviceId, ipAddress);
        if (socket.isClosed) return;
        const isRemoved = !getDeviceById(localDeviceId)(getState());
        if (hasRival || isRemoved || mitmDetector.isSuspected(device)) return client.disconnect();
        isAuthenticated = true;
        unverifiedAddresses.delete(ipAddress);
        trace('new client', { localDeviceId, version });
        connectAtHome(client, ipAddress);
        callDevice(localDeviceId); // if this is a relay, the lamp itself will connect as well
        reportInstalledFirmware(device, version, dependencies.showToast);
      },
      onDisconnect(_device, options, ended) {
        if (isAuthenticated) return void handleDisconnect(ended, options);
        ended.release();
        cancelVerification();
      },
      ipAddress,
      fallBackApi: dependencies.cloudApi(),
    });
    void client.request(); // only the real device can answer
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
    // A setup closes the server. Reopen it when the setup waits for the new device to connect, and when the setup ends.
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
