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
import { connectionTimes } from '../connectionTimes';
import { callDevice, repeatBroadcastSignal } from '../discovery/broadcastSagas';
import { clientBasics } from './clientBasics';
import type { CloudConnections } from './cloudConnections';
import { followStore } from './followStore';
import { leaveHome } from './leaveHome';
import { reportInstalledFirmware } from './reportInstalledFirmware';
import { createRivalWatch } from './rivalLinks';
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
    callAgain();
  }

  const callAgain = () =>
    void dispatch(repeatBroadcastSignal({ repeat: 15, interval: connectionTimes.call }));

  const rivals = createRivalWatch(callAgain);

  /** Where somebody has named one of our devices, but not yet proved to be it. */
  const newcomers = new Set<string>();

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
    return newcomers.has(address) || holders.some(({ localDeviceId }) => testLink(localDeviceId));
  }

  /** Whether there is a link at home; if it has broken unnoticed, the ping ends it. */
  function testLink(localDeviceId: string): boolean {
    const client = findLinkAtHome(localDeviceId);
    if (client && !client.isPinging) void client.ping();
    return !!client;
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
    let giveUp = () => {};
    const findDevice = () => getDeviceById(ident?.unit_id)(getState());
    shakeHands(socket, {
      identified(found) {
        ident = found;
        const device = findDevice();
        trace('PacketType.PLAIN', { ident: found, isKnown: !!device });
        if (!device) return false;
        if (rivals.isInDoubt(device)) {
          socket.destroy();
          return false;
        }
        giveUp = welcome(device, address);
        return true;
      },
      agreed(keys) {
        const device = findDevice();
        if (device) return connect(device, socket, keys, ident?.fw_version, giveUp);
        giveUp(); // removed while it connected
        socket.destroy();
      },
      failed(error) {
        giveUp();
        trace('socketListener close handler', { address, error: error?.message });
        if (error) warnS('ConnectionProvider - socket', error.name, error.message);
      },
    });
  }

  /** Somebody has named the device. Answers what to do when it was nobody, or the device has failed. */
  function welcome({ localDeviceId }: DeviceRecord, address: string): () => void {
    newcomers.add(address);
    testLink(localDeviceId); // a device with a new address has left a dead one behind
    const takeBack = beginHandshake(localDeviceId, address);
    return () => {
      newcomers.delete(address);
      takeBack();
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
    giveUp: () => void,
  ): void {
    const ipAddress = socket.ends.remote.address;
    const { localDeviceId } = device;
    let isProven = false;
    const client = createClient({
      ...clientBasics(surroundings),
      ...keys,
      variant: ClientVariants.LOCAL_TCP,
      device,
      nativeClient: socket,
      async onProven() {
        const hasRival = await rivals.hasRival(localDeviceId, ipAddress);
        if (socket.isClosed) return;
        const isRemoved = !getDeviceById(localDeviceId)(getState());
        if (hasRival || isRemoved || rivals.isInDoubt(device)) return client.disconnect();
        isProven = true;
        newcomers.delete(ipAddress);
        trace('new client', { localDeviceId, version });
        connectAtHome(client, ipAddress);
        callDevice(localDeviceId); // if somebody hands on what the lamp says, it comes by itself as well
        reportInstalledFirmware(device, version, surroundings.showToast);
      },
      onDisconnect(_device, options, ended) {
        if (isProven) return void handleDisconnect(ended, options);
        ended.release();
        giveUp();
      },
      ipAddress,
      fallBackApi: surroundings.cloudApi(),
    });
    void client.request(); // the answer is the proof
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
