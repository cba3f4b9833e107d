import { getAccountToken } from '#/core/account/accountSlice';
import { logger } from '#/core/logging/logger';
import { describeFailure } from '#/core/requests/request';
import { getState } from '#/core/store/storeAccess';
import { ageOf } from '#/core/time';
import { type DeviceRecord, getAllDevices } from '#/devices/devicesSlice';
import { hasRESTCapability } from '#/devices/hasRESTCapability';
import { isMessage } from '../clients/readOutcome';
import { cloudHealthCheck } from '../cloud/api/cloudHealthCheck';
import { type BatchSystemInfo, cloudService } from '../cloud/api/cloudService';
import { isAway } from '../connections/connection';
import { findLinkAtHome } from '../connections/connectionRules';
import { useConnectionStore } from '../connections/connectionStore';
import { connectionTimeouts } from '../connectionTimeouts';
import { localRestServices } from '../localRest/localRestServices';

const TAG = 'LocalRestConnectionManager';

const { getConnection } = useConnectionStore.getState();

/** The address of the device's link at home, if it has one. */
export const linkedAddressOf = (localDeviceId: string): string | undefined =>
  findLinkAtHome(localDeviceId) && getConnection(localDeviceId)?.ipAddress;

/** The address at which this phone last reached the device. */
export const knownAddressOf = (localDeviceId: string): string | undefined =>
  linkedAddressOf(localDeviceId) ?? getState().client[localDeviceId]?.connectionIP;

/** Checks whether the device answers at this address. Any other device there would receive the device's token. */
export async function answersAt(
  ipAddress: string,
  { accessToken = '', localDeviceId }: DeviceRecord,
): Promise<boolean> {
  const { data } = await localRestServices.getDeviceSystemInfo(
    accessToken,
    ipAddress,
    connectionTimeouts.discoveryProbe,
  );
  return isMessage(data) && data.device_id === localDeviceId;
}

/** Caches answers for the duration of one search, during which a device may be announced many times. */
function cacheAnswers<Q, A>(keyOf: (question: Q) => string, ask: (question: Q) => Promise<A>) {
  const given = new Map<string, { at: number; answer: Promise<A> }>();
  return (question: Q): Promise<A> => {
    for (const [key, { at }] of given) if (ageOf(at) >= connectionTimeouts.returnScan) given.delete(key);
    const key = keyOf(question);
    const { at, answer } = given.get(key) ?? { at: Date.now(), answer: ask(question) };
    given.set(key, { at, answer });
    return answer;
  };
}

export type DeviceAddresses = ReturnType<typeof createDeviceAddresses>;

/**
 * Finds the addresses of devices that serve requests at home. Anyone on the Wi-Fi can announce a device, answer in its
 * name or take an address that it has left, and whoever gets a request sees the device's token. So requests go to the
 * address that the cloud reports. If the device doesn't answer there, they go to the address at which this phone last
 * reached it. An address from any other source is used only while the cloud reports none.
 */
export function createDeviceAddresses() {
  // The addresses of all devices are requested together, because after a login all devices announce themselves at once.
  const requestAddresses = cacheAnswers(String, async (deviceIds: string[]): Promise<BatchSystemInfo[]> => {
    const answer = cloudService.requestBatchSystemInfo(getAccountToken(getState()), { deviceIds }).then(
      ({ data }) => data,
      (error) => {
        logger.log(TAG, 'requestBatchSystemInfo', describeFailure(error));
        return [];
      },
    );
    // The cloud answers late if a device has just lost power. Wait for the answer, unless the cloud itself is down.
    return (await cloudHealthCheck.hasConnection()) ? answer : [];
  });

  async function findThroughCloud({ localDeviceId, cloudDeviceId }: DeviceRecord) {
    if (!cloudDeviceId || !getAccountToken(getState())) return undefined;
    // If the cloud can't reach a device, any address that it reports for the device may be outdated.
    if (isAway(getConnection(localDeviceId)?.status)) return undefined;
    const deviceIds = getAllDevices(getState()).flatMap((device) =>
      hasRESTCapability(device.hardwareRevision) ? device.cloudDeviceId || [] : [],
    );
    const answer = await requestAddresses(deviceIds);
    return answer.find(({ device_id }) => device_id === localDeviceId)?.local?.ip_address;
  }

  const isThere = cacheAnswers(
    ([ipAddress, { accessToken }]: [string, DeviceRecord]) => `${ipAddress} ${accessToken}`,
    (question) => answersAt(...question),
  );

  return {
    findThroughCloud,

    /** Finds a device's address. `announcedAddress` comes from an announcement, which anyone may have sent. */
    async find(device: DeviceRecord, announcedAddress?: string): Promise<string | undefined> {
      const reportedAddress = await findThroughCloud(device);
      for (const address of [reportedAddress, knownAddressOf(device.localDeviceId)])
        if (address && (address === announcedAddress || (await isThere([address, device])))) return address;
      return reportedAddress ? undefined : announcedAddress;
    },
  };
}
