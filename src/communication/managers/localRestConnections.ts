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
import { connectionTimes } from '../connectionTimes';
import { mdnsDiscoveryService } from '../discovery/mdnsDiscoveryService';
import { readAnnouncedState } from '../discovery/readAnnouncedState';
import { localRestApi, localRestServices } from '../localRest/localRestServices';
import { onboardingDeviceRestServerTracker } from '../setUp/onboardingDeviceRestServerTracker';
import { onboardingProvisioner } from '../setUp/onboardingProvisioner';
import { isHeard } from './askForChanges';
import { clientBasics } from './clientBasics';
import type { CloudConnections } from './cloudConnections';
import { createDeviceAddresses, isAt, knownAddressOf, linkedAddressOf } from './deviceAddresses';
import { followStore } from './followStore';
import { answersThroughCloud } from './isStillInUse';
import { leaveHome } from './leaveHome';
import { createRestDiscovery } from './restDiscovery';
import { createReturnHome } from './returnHome';
import type { Surroundings } from './surroundings';

const TAG = 'LocalRestConnectionManager';

/** A device in set-up is left alone until it has its network and its server runs. */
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

/** Reaches the devices that serve requests at home, wherever their address comes from. */
export function createLocalRestConnections(surroundings: Surroundings, cloud: CloudConnections) {
  /** Right after a start or a return nothing is known to be wrong, and the network may still be coming up. */
  let skipRestCheck = true;

  function connect(device: DeviceRecord, ipAddress: string): DeviceClient {
    const client = createClient({
      ...clientBasics(surroundings),
      variant: ClientVariants.LOCAL_REST,
      device,
      nativeClient: localRestApi,
      onDisconnect: (_device, options, ended) => void leaveHome(ended, options, cloud),
      onConnectionStatusResponse: confirmLink,
      ipAddress,
      fallBackApi: surroundings.cloudApi(),
    });
    connectAtHome(client, ipAddress);
    // At a start all devices answer at once, most of them where they were.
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
  const returnHome = createReturnHome((device, ipAddress) => {
    void connect(device, ipAddress).request();
    returnHome.forgetFailures(device.localDeviceId);
  }, addresses);

  /** The device that announces itself, if it may have a link at home at this moment. */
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
   * The cloud's word holds all the same when it comes later. A link to where the device is merely announced serves
   * only until then: if the device itself doesn't answer, the cloud reaches it.
   */
  async function heedCloud(link: DeviceClient, ipAddress: string, isHearsay: boolean): Promise<void> {
    const { localDeviceId } = link.device;
    for (;;) {
      const device = findCandidate(localDeviceId);
      const told = device && isHeard(localDeviceId) !== false && (await addresses.findThroughCloud(device));
      if (told === ipAddress) return;
      const isThere = told && (await isAt(told, device));
      const isReached = told && !isThere && isHearsay && (await answersThroughCloud(device));
      if (findLinkAtHome(localDeviceId) !== link) return;
      if (isThere) return addNewRestClient(device, told);
      if (isReached) {
        dispatch(clientActions.setClientIP({ localDeviceId, connectionIP: told }));
        return link.disconnect();
      }
      if (!isHearsay) return;
      do await sleep(connectionTimes.returnCheck);
      while (getAppState() !== 'active');
    }
  }

  async function takeAnnouncement(service: MdnsService): Promise<void> {
    const { localDeviceId } = service.txt;
    const [heard] = service.addresses;
    const announced = findCandidate(localDeviceId);
    if (!announced?.accessToken || !heard) return;
    const link = findLinkAtHome(announced.localDeviceId);
    const linkedAt = linkedAddressOf(announced.localDeviceId);
    if (linkedAt && service.addresses.includes(linkedAt)) return;

    const isWhereItWas = heard === knownAddressOf(announced.localDeviceId);
    const found = [addresses.find(announced, heard)];
    // A start waits for no slow cloud.
    if (isWhereItWas) found.push(sleep(connectionTimes.addressPatience).then(() => heard));
    const ipAddress = await Promise.race(found);
    if (!ipAddress || ipAddress === linkedAt) return;
    // An announcement may be older than the device's last breath, and a set-up ends with an answer.
    if (link || !skipRestCheck || !announced.onboardingComplete)
      await localRestServices.getDevicePingLocal(announced.accessToken, ipAddress);
    const state = ipAddress === heard ? await readState(service, announced) : undefined;

    const device = findCandidate(localDeviceId);
    if (!device || ![undefined, link].includes(findLinkAtHome(device.localDeviceId))) return;
    const client = connect(device, ipAddress);
    if (state) client.handleStateResponse(state);
    returnHome.forgetFailures(device.localDeviceId);
    await loadInitialState(device.productId, client);
    await heedCloud(client, ipAddress, ipAddress === heard && !isWhereItWas);
  }

  function checkRestConnectionPossibility(): void {
    const isSkipped = skipRestCheck;
    skipRestCheck = false;
    if (!isSkipped) returnHome.check();
  }

  return {
    addNewRestClient,
    runRestConnectionDiscoveryInterval: discovery.run,

    start(): () => void {
      const listen = (token: string) => {
        if (token) mdnsDiscoveryService.registerScan(takeAnnouncement);
      };
      listen(getAccountToken(getState()));
      const checking = setInterval(checkRestConnectionPossibility, connectionTimes.returnCheck);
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
