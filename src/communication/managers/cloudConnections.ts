import { getAccountToken } from '#/core/account/accountSlice';
import { checkInternetConnection } from '#/core/connectivity';
import { warnS } from '#/core/logging/log';
import { logger } from '#/core/logging/logger';
import { describeFailure, RequestFailure } from '#/core/requests/request';
import { dispatch, getState } from '#/core/store/storeAccess';
import { sleep } from '#/core/time';
import { getOnboardingMode } from '#/devices/connectionsSlice';
import { type DeviceRecord, getAllDevices, getDeviceById } from '#/devices/devicesSlice';
import { ClientVariants } from '../clients/clientOptions';
import { createClient } from '../clients/createClient';
import type { DeviceClient } from '../clients/deviceClient';
import { type DisconnectOptions, DisconnectReason } from '../clients/disconnectReason';
import { loadInitialState } from '../clients/loadInitialState';
import { isPong } from '../clients/readOutcome';
import { registerDevice } from '../cloud/registerDevice';
import { homeSync } from '../cloud/sync/sharedLists';
import { type Connection, ConnectionStatus, ConnectionType } from '../connections/connection';
import {
  beginCloudCheck,
  confirmLink,
  isCurrentClient,
  markUnreachable,
} from '../connections/connectionRules';
import { useConnectionStore } from '../connections/connectionStore';
import { getDeviceStateById, useDeviceStateStore } from '../connections/deviceStateStore';
import { takeReport } from '../connections/takeReport';
import { connectionTimeouts } from '../connectionTimeouts';
import { repeatBroadcastSignal } from '../discovery/broadcastSagas';
import type { DeviceMessage } from '../messages/deviceMessage';
import { clientBasics } from './clientBasics';
import type { ManagerDependencies } from './managerDependencies';

const TAG = 'CloudConnectionManager';

const { getConnection, getConnections, fetchState } = useConnectionStore.getState();

const readState = (localDeviceId: string) =>
  getDeviceStateById(localDeviceId)(useDeviceStateStore.getState());

/**
 * Whether a device has to be checked through the cloud again. If the cloud has reported it as offline, that isn't
 * necessary, because the cloud will also report its return.
 */
const needsCheck = (connection: Connection | undefined): boolean =>
  !connection ||
  connection.status === ConnectionStatus.unreachable ||
  (connection.type === ConnectionType.local && connection.status === ConnectionStatus.offline);

const isUnregistered = ({ onboardingComplete, cloudDeviceId }: DeviceRecord): boolean =>
  !!onboardingComplete && !cloudDeviceId;

const isRefusal = (error: unknown): boolean =>
  error instanceof RequestFailure && error.answer?.status === 403;

export type CloudConnections = ReturnType<typeof createCloudConnections>;

/** Connects devices through the cloud while they have no link at home, and registers new devices with the cloud. */
export function createCloudConnections(dependencies: ManagerDependencies) {
  const createCloudClient = (device: DeviceRecord) =>
    createClient({
      ...clientBasics(dependencies),
      variant: ClientVariants.CLOUD,
      device,
      nativeClient: dependencies.cloudApi(),
      onDisconnect: (_device, options, client) => void handleDisconnect(client, options),
      onConnectionStatusResponse: confirmLink,
    });

  const movingClients = new WeakSet<DeviceClient>();

  async function handleDisconnect(client: DeviceClient, options?: DisconnectOptions): Promise<void> {
    if (options?.disconnectReason !== DisconnectReason.WIFI_SWITCH) return markUnreachable(client);
    if (movingClients.has(client)) return;
    movingClients.add(client);
    await sleep(connectionTimeouts.wifiChange);
    movingClients.delete(client);
    if (isCurrentClient(client)) await initCloudConnection(client.device, true);
  }

  /** Used if the cloud can't be asked, so that the app stops waiting for the device. */
  function markUnreachableIfUnknown({ localDeviceId, onboardingComplete }: DeviceRecord): void {
    if (onboardingComplete && !getConnection(localDeviceId))
      beginCloudCheck(localDeviceId).finish(ConnectionStatus.unreachable);
  }

  async function initCloudConnection(
    { localDeviceId }: Pick<DeviceRecord, 'localDeviceId'>,
    force = false,
  ): Promise<void> {
    const device = getDeviceById(localDeviceId)(getState());
    if (!device?.onboardingComplete) return;
    if (!force && !needsCheck(getConnection(localDeviceId))) return;
    if (!device.cloudDeviceId || !getAccountToken(getState())) return markUnreachableIfUnknown(device);

    const api = dependencies.cloudApi();
    const cloudCheck = beginCloudCheck(localDeviceId);
    const known = readState(localDeviceId);
    const { data, error } = await api.getDeviceState(device.cloudDeviceId);
    if (!cloudCheck.isStillValid()) return;
    if (error) {
      const status = isRefusal(error) ? ConnectionStatus.offline : ConnectionStatus.unreachable;
      if (getConnection(localDeviceId)?.status !== status) cloudCheck.finish(status);
      return;
    }
    const state = (data ?? {}) as DeviceMessage;
    const isThere = state.connected === true;
    const ping = isThere ? await api.getDevicePing(device.cloudDeviceId) : undefined;
    if (!cloudCheck.isStillValid()) return;
    // If the device has come online or gone offline during the request, the answer is outdated. The live channel won't
    // report that change again, so the state is requested once more.
    const news = readState(localDeviceId);
    if (news !== known && news?.connected === !isThere) return initCloudConnection(device, force);

    const client = createCloudClient(device);
    if (isThere && !isPong(ping?.data)) return cloudCheck.finish(ConnectionStatus.unreachable, client);
    cloudCheck.finish(isThere ? ConnectionStatus.connected : ConnectionStatus.offline, client);
    // Values that changed during the request, for example at the press of a button, are newer than this answer, so they
    // are kept.
    const isCurrent = ([key]: [string, unknown]) => news?.[key] === known?.[key];
    takeReport(localDeviceId, Object.fromEntries(Object.entries(state).filter(isCurrent)));
    if (isThere) void loadInitialState(device.productId, client);
  }

  async function initiateCloudConnections(): Promise<void> {
    try {
      if ((await checkInternetConnection()) !== true) {
        getAllDevices(getState()).forEach(markUnreachableIfUnknown);
        return logger.log(TAG, 'No internet connection available.');
      }
      if (getOnboardingMode(getState()) !== 'idle') return logger.log(TAG, 'Onboarding mode is not idle.');
      await Promise.all(getAllDevices(getState()).map((device) => initCloudConnection(device)));
    } catch (error) {
      logger.error(TAG, 'initiateCloudConnections', describeFailure(error));
      warnS(TAG, 'initiateCloudConnections');
    }
  }

  async function register(device: DeviceRecord, debugId: string): Promise<void> {
    if (!isUnregistered(device)) return;
    try {
      await registerDevice(device, debugId);
    } catch (error) {
      warnS('ConncetionProvider - Error adding device to smo after connect', describeFailure(error).message);
    }
  }

  const enableCloudConnectionOnDevice = (device: DeviceRecord, debugId: string): void =>
    void register(device, debugId);

  const findUnregistered = (): DeviceRecord[] =>
    Object.values(getConnections()).flatMap(({ localDeviceId, client }) => {
      const device = getDeviceById(localDeviceId)(getState());
      return device && client && isUnregistered(device) ? device : [];
    });

  let registration: Promise<void> | undefined;

  async function registerAll(): Promise<void> {
    // Another phone may have set up a device again, which changes its key. Wait until a sync has fetched the
    // new key, so that the cloud doesn't get the old one.
    await homeSync.untilRead();
    registration = undefined;
    for (const device of findUnregistered())
      enableCloudConnectionOnDevice(device, `enableCloudConnectionOnAllDevices ${crypto.randomUUID()}`);
  }

  /** Registers all connected devices that the cloud doesn't know. */
  async function enableCloudConnectionOnAllDevices(): Promise<void> {
    if (findUnregistered().length === 0) return;
    registration ??= registerAll();
    await registration;
  }

  /**
   * Catches up after the live channel was down. Its events are lost, so devices may have come, gone or changed. And
   * devices that were set up in the meantime may not be registered yet.
   */
  function catchUp(): void {
    void enableCloudConnectionOnAllDevices();
    const cloudLinks = Object.values(getConnections()).filter(({ type }) => type === ConnectionType.cloud);
    for (const { client } of cloudLinks) void client?.ping();
    if (cloudLinks.length > 0) dispatch(repeatBroadcastSignal());
    fetchState();
  }

  return {
    initCloudConnection,
    initiateCloudConnections,
    enableCloudConnectionOnDevice,
    enableCloudConnectionOnAllDevices,

    start(): () => void {
      dependencies.channel.on('connect', catchUp);
      return () => void dependencies.channel.off('connect', catchUp);
    },
  };
}
