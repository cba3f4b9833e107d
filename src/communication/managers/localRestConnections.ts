import { getAccountToken } from '#/core/account/accountSlice';
import { getCloudOnly } from '#/core/appSlice';
import { logger } from '#/core/logging/logger';
import { describeFailure } from '#/core/requests/request';
import { dispatch, getState } from '#/core/store/storeAccess';
import { sleep } from '#/core/time';
import { type DeviceRecord, getDeviceById } from '#/devices/devicesSlice';
import { hasRESTCapability } from '#/devices/hasRESTCapability';
import { getAppState, onAppStateChange } from '#/platform/appState';
import type { MdnsService } from '#/platform/mdns';
import { clientActions } from '../clientSlice';
import { ClientVariants } from '../clients/clientOptions';
import { createClient } from '../clients/createClient';
import type { DeviceClient } from '../clients/deviceClient';
import { loadInitialState } from '../clients/loadInitialState';
import { confirmLink, connectAtHome, findLinkAtHome } from '../connections/connectionRules';
import { connectionTimeouts } from '../connectionTimeouts';
import { mdnsDiscoveryService } from '../discovery/mdnsDiscoveryService';
import { readAnnouncedState } from '../discovery/readAnnouncedState';
import { localRestApi, localRestServices } from '../localRest/localRestServices';
import { onboardingDeviceRestServerTracker } from '../setUp/onboardingDeviceRestServerTracker';
import { onboardingProvisioner } from '../setUp/onboardingProvisioner';
import { clientBasics } from './clientBasics';
import type { CloudConnections } from './cloudConnections';
import { answersAt, createDeviceAddresses, knownAddressOf, linkedAddressOf } from './deviceAddresses';
import { fallBackToCloud } from './fallBackToCloud';
import { followStore } from './followStore';
import { createHomeReconnector } from './homeReconnector';
import { answersThroughCloud } from './isStillInUse';
import type { ManagerDependencies } from './managerDependencies';
import { isConnectedToCloud } from './pollDevices';
import { createRestDiscovery } from './restDiscovery';

const TAG = 'LocalRestConnectionManager';

/** Whether a device is still being set up. It must not be connected before it is in the network and its server runs. */
function isBeingSetUp({ localDeviceId, onboardingComplete }: DeviceRecord): boolean {
  if (onboardingComplete || !onboardingProvisioner.isOnboardingDeviceDetectedByScanner(localDeviceId))
    return false;
  const isProvisioned = onboardingProvisioner.isOnboardingProvisioningCompleted();
  const isReady = onboardingDeviceRestServerTracker.isServerReady();
  logger.log(TAG, 'ONBOARDING DEVICE DETECTED', { isProvisioned, isReady });
  return !isProvisioned || !isReady;
}

export interface NewRestClientOptions {
  skipIfAlreadyConnected?: boolean;
}

export function createLocalRestConnections(dependencies: ManagerDependencies, cloud: CloudConnections) {
  /**
   * Whether to skip the next attempt to move devices from the cloud back to a link at home. The first one after the app
   * was started or reopened is skipped, because the network may not be ready yet.
   */
  let skipRestCheck = true;

  function connect(device: DeviceRecord, ipAddress: string): DeviceClient {
    const client = createClient({
      ...clientBasics(dependencies),
      variant: ClientVariants.LOCAL_REST,
      device,
      nativeClient: localRestApi,
      onDisconnect: (_device, options, ended) => void fallBackToCloud(ended, options, cloud),
      onConnectionStatusResponse: confirmLink,
      ipAddress,
      fallBackApi: dependencies.cloudApi(),
    });
    connectAtHome(client, ipAddress);
    // Avoids needless updates: when the app starts, all devices answer at once, and most still have their old address.
    if (getState().client[device.localDeviceId]?.connectionIP !== ipAddress)
      dispatch(clientActions.setClientIP({ localDeviceId: device.localDeviceId, connectionIP: ipAddress }));
    return client;
  }

  async function addNewRestClient(
    device: DeviceRecord,
    ipAddress: string,
    { skipIfAlreadyConnected }: NewRestClientOptions = {},
  ): Promise<void> {
    if (skipIfAlreadyConnected && findLinkAtHome(device.localDeviceId))
      return logger.log(TAG, 'is already connected', 'skipped');
    await loadInitialState(device.productId, connect(device, ipAddress));
  }

  const addresses = createDeviceAddresses();
  const discovery = createRestDiscovery(
    (device, ipAddress) => void addNewRestClient(device, ipAddress),
    addresses,
  );
  const homeReconnector = createHomeReconnector((device, ipAddress) => {
    void connect(device, ipAddress).request();
    homeReconnector.forgetFailures(device.localDeviceId);
  }, addresses);

  /** Returns an announced device's record, or undefined if the app can't or shouldn't connect to it at home now. */
  function findCandidate(localDeviceId: string | undefined): DeviceRecord | undefined {
    const device = getDeviceById(localDeviceId)(getState());
    const isServing = device?.accessToken && hasRESTCapability(device.hardwareRevision);
    return isServing && !getCloudOnly(getState()) && !isBeingSetUp(device) ? device : undefined;
  }

  async function readState({ txt }: MdnsService, { aesKey = '' }: DeviceRecord) {
    try {
      return await readAnnouncedState(txt.state, aesKey);
    } catch (error) {
      logger.log(TAG, 'The announced state cannot be read', describeFailure(error));
      return undefined;
    }
  }

  /**
   * Compares the address of a new link with the one that the cloud reports, even if the cloud answers late. If they
   * differ, and the device answers at the cloud's address, the link moves there.
   *
   * With `isUnconfirmed`, the link's address comes only from an announcement, which may be forged. The check is then
   * repeated until the addresses match. If the cloud can reach the device, but the device doesn't answer at the cloud's
   * address, the link is closed.
   */
  async function verifyWithCloud(
    link: DeviceClient,
    ipAddress: string,
    isUnconfirmed: boolean,
  ): Promise<void> {
    const { localDeviceId } = link.device;
    for (;;) {
      const device = findCandidate(localDeviceId);
      const reportedAddress =
        device && isConnectedToCloud(localDeviceId) !== false && (await addresses.findThroughCloud(device));
      if (reportedAddress === ipAddress) return;
      const isThere = reportedAddress && (await answersAt(reportedAddress, device));
      const isReached = reportedAddress && !isThere && isUnconfirmed && (await answersThroughCloud(device));
      if (findLinkAtHome(localDeviceId) !== link) return;
      if (isThere) return addNewRestClient(device, reportedAddress);
      if (isReached) {
        dispatch(clientActions.setClientIP({ localDeviceId, connectionIP: reportedAddress }));
        return link.disconnect();
      }
      if (!isUnconfirmed) return;
      do await sleep(connectionTimeouts.returnCheck);
      while (getAppState() !== 'active');
    }
  }

  async function handleAnnouncement(service: MdnsService): Promise<void> {
    const { localDeviceId } = service.txt;
    const [announcedAddress] = service.addresses;
    const announced = findCandidate(localDeviceId);
    if (!announced?.accessToken || !announcedAddress) return;
    const link = findLinkAtHome(announced.localDeviceId);
    const linkedAt = linkedAddressOf(announced.localDeviceId);
    if (linkedAt && service.addresses.includes(linkedAt)) return;

    const isWhereItWas = announcedAddress === knownAddressOf(announced.localDeviceId);
    const found = [addresses.find(announced, announcedAddress)];
    // If the device still has its last known address, don't wait long for the cloud, so that the app starts quickly.
    if (isWhereItWas) found.push(sleep(connectionTimeouts.addressConfirmation).then(() => announcedAddress));
    const ipAddress = await Promise.race(found);
    if (!ipAddress || ipAddress === linkedAt) return;
    // Check that the device answers: it may have lost power since it was announced, and a setup must not end before the
    // device has answered.
    if (link || !skipRestCheck || !announced.onboardingComplete)
      await localRestServices.getDevicePingLocal(announced.accessToken, ipAddress);
    const state = ipAddress === announcedAddress ? await readState(service, announced) : undefined;

    const device = findCandidate(localDeviceId);
    if (!device || ![undefined, link].includes(findLinkAtHome(device.localDeviceId))) return;
    const client = connect(device, ipAddress);
    if (state) client.handleStateResponse(state);
    homeReconnector.forgetFailures(device.localDeviceId);
    await loadInitialState(device.productId, client);
    await verifyWithCloud(client, ipAddress, ipAddress === announcedAddress && !isWhereItWas);
  }

  function checkRestConnectionPossibility(): void {
    const isSkipped = skipRestCheck;
    skipRestCheck = false;
    if (!isSkipped) homeReconnector.check();
  }

  return {
    addNewRestClient,
    runRestConnectionDiscoveryInterval: discovery.run,

    start(): () => void {
      const listen = (token: string) => {
        if (token) mdnsDiscoveryService.registerScan(handleAnnouncement);
      };
      listen(getAccountToken(getState()));
      const checking = setInterval(checkRestConnectionPossibility, connectionTimeouts.returnCheck);
      const stops = [
        followStore(getAccountToken, listen),
        onAppStateChange((state) => {
          if (state === 'background') skipRestCheck = true;
        }),
        () => clearInterval(checking),
        discovery.stop,
      ];
      return () => {
        for (const stop of stops) stop();
      };
    },
  };
}
