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
import { homeExchange } from '../cloud/sync/sharedLists';
import { type Connection, ConnectionStatus, ConnectionType } from '../connections/connection';
import { askCloudAbout, confirmLink, holds, loseCloudLink } from '../connections/connectionRules';
import { useConnectionStore } from '../connections/connectionStore';
import { getDeviceStateById, useDeviceStateStore } from '../connections/deviceStateStore';
import { takeReport } from '../connections/takeReport';
import { connectionTimes } from '../connectionTimes';
import { repeatBroadcastSignal } from '../discovery/broadcastSagas';
import type { DeviceMessage } from '../messages/deviceMessage';
import { clientBasics } from './clientBasics';
import type { Surroundings } from './surroundings';

const TAG = 'CloudConnectionManager';

const { getConnection, getConnections, fetchState } = useConnectionStore.getState();

const readState = (localDeviceId: string) =>
  getDeviceStateById(localDeviceId)(useDeviceStateStore.getState());

/** A device that the cloud calls offline comes back by itself; one that nobody reached is looked for again. */
const needsCheck = (connection: Connection | undefined): boolean =>
  !connection ||
  connection.status === ConnectionStatus.unreachable ||
  (connection.type === ConnectionType.local && connection.status === ConnectionStatus.offline);

const isUnregistered = ({ onboardingComplete, cloudDeviceId }: DeviceRecord): boolean =>
  !!onboardingComplete && !cloudDeviceId;

const isRefusal = (error: unknown): boolean =>
  error instanceof RequestFailure && error.answer?.status === 403;

export type CloudConnections = ReturnType<typeof createCloudConnections>;

/** Reaches devices through the cloud while no link at home serves them, and registers new ones there. */
export function createCloudConnections(surroundings: Surroundings) {
  const createCloudClient = (device: DeviceRecord) =>
    createClient({
      ...clientBasics(surroundings),
      variant: ClientVariants.CLOUD,
      device,
      nativeClient: surroundings.cloudApi(),
      onDisconnect: (_device, options, client) => void handleDisconnect(client, options),
      onConnectionStatusResponse: confirmLink,
    });

  const movingClients = new WeakSet<DeviceClient>();

  async function handleDisconnect(client: DeviceClient, options?: DisconnectOptions): Promise<void> {
    if (options?.disconnectReason !== DisconnectReason.WIFI_SWITCH) return loseCloudLink(client);
    if (movingClients.has(client)) return;
    movingClients.add(client);
    await sleep(connectionTimes.wifiChange);
    movingClients.delete(client);
    if (holds(client)) await initCloudConnection(client.device, true);
  }

  /** Who waits to hear of a device waits no longer: the cloud will say nothing of it. */
  function stopWaitingFor({ localDeviceId, onboardingComplete }: DeviceRecord): void {
    if (onboardingComplete && !getConnection(localDeviceId))
      askCloudAbout(localDeviceId).answer(ConnectionStatus.unreachable);
  }

  /** Asks the cloud about one device; `force` does so whatever is known of it. */
  async function initCloudConnection(
    { localDeviceId }: Pick<DeviceRecord, 'localDeviceId'>,
    force = false,
  ): Promise<void> {
    const device = getDeviceById(localDeviceId)(getState());
    if (!device?.onboardingComplete) return;
    if (!force && !needsCheck(getConnection(localDeviceId))) return;
    if (!device.cloudDeviceId || !getAccountToken(getState())) return stopWaitingFor(device);

    const api = surroundings.cloudApi();
    const question = askCloudAbout(localDeviceId);
    const known = readState(localDeviceId);
    const { data, error } = await api.getDeviceState(device.cloudDeviceId);
    if (!question.isOpen()) return;
    if (error) {
      const status = isRefusal(error) ? ConnectionStatus.offline : ConnectionStatus.unreachable;
      if (getConnection(localDeviceId)?.status !== status) question.answer(status);
      return;
    }
    const state = (data ?? {}) as DeviceMessage;
    const isThere = state.connected === true;
    const ping = isThere ? await api.getDevicePing(device.cloudDeviceId) : undefined;
    if (!question.isOpen()) return;
    // The live channel tells only once that a device has come or gone, perhaps while this answer was on its way.
    const news = readState(localDeviceId);
    if (news !== known && news?.connected === !isThere) return initCloudConnection(device, force);

    const client = createCloudClient(device);
    if (isThere && !isPong(ping?.data)) return question.answer(ConnectionStatus.unreachable, client);
    question.answer(isThere ? ConnectionStatus.connected : ConnectionStatus.offline, client);
    // What has changed since, perhaps by a press, is newer than this answer.
    const isCurrent = ([key]: [string, unknown]) => news?.[key] === known?.[key];
    takeReport(localDeviceId, Object.fromEntries(Object.entries(state).filter(isCurrent)));
    if (isThere) void loadInitialState(device.productId, client);
  }

  async function initiateCloudConnections(): Promise<void> {
    try {
      if ((await checkInternetConnection()) !== true) {
        getAllDevices(getState()).forEach(stopWaitingFor);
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
    // Another phone may have set one up again: the cloud would get its former key.
    await homeExchange.untilRead();
    registration = undefined;
    for (const device of findUnregistered())
      enableCloudConnectionOnDevice(device, `enableCloudConnectionOnAllDevices ${crypto.randomUUID()}`);
  }

  /** Registers the devices that are connected but unknown to the cloud. */
  async function enableCloudConnectionOnAllDevices(): Promise<void> {
    if (findUnregistered().length === 0) return;
    registration ??= registerAll();
    await registration;
  }

  /**
   * What the cloud said while the channel was down is lost: devices may have come, gone or changed. And
   * it may not know yet what was set up meanwhile.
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
      surroundings.channel.on('connect', catchUp);
      return () => void surroundings.channel.off('connect', catchUp);
    },
  };
}
