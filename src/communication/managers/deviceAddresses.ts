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
import { connectionTimes } from '../connectionTimes';
import { localRestServices } from '../localRest/localRestServices';

const TAG = 'LocalRestConnectionManager';

const { getConnection } = useConnectionStore.getState();

/** Where the device's link at home leads, if it has one. */
export const linkedAddressOf = (localDeviceId: string): string | undefined =>
  findLinkAtHome(localDeviceId) && getConnection(localDeviceId)?.ipAddress;

/** Where this phone last reached the device. */
export const knownAddressOf = (localDeviceId: string): string | undefined =>
  linkedAddressOf(localDeviceId) ?? getState().client[localDeviceId]?.connectionIP;

/** Whether somebody answers there in the device's name. He is shown its token. */
export async function isAt(
  ipAddress: string,
  { accessToken = '', localDeviceId }: DeviceRecord,
): Promise<boolean> {
  const { data } = await localRestServices.getDeviceSystemInfo(
    accessToken,
    ipAddress,
    connectionTimes.discoveryProbe,
  );
  return isMessage(data) && data.device_id === localDeviceId;
}

/** Whoever asks the same during one search gets the same answer, however often a device is announced. */
function shareAnswers<Q, A>(keyOf: (question: Q) => string, ask: (question: Q) => Promise<A>) {
  const given = new Map<string, { at: number; answer: Promise<A> }>();
  return (question: Q): Promise<A> => {
    for (const [key, { at }] of given) if (ageOf(at) >= connectionTimes.returnScan) given.delete(key);
    const key = keyOf(question);
    const { at, answer } = given.get(key) ?? { at: Date.now(), answer: ask(question) };
    given.set(key, { at, answer });
    return answer;
  };
}

export type DeviceAddresses = ReturnType<typeof createDeviceAddresses>;

/**
 * Where the devices are that serve requests at home. Anybody in the Wi-Fi can announce one, answer to its name or
 * take an address that it has left, and whoever is asked is shown its token. So it goes where the cloud says that
 * the device is. If nobody answers there in its name, it goes where this phone last reached the device. An address
 * that somebody else names counts only if the cloud can't tell.
 */
export function createDeviceAddresses() {
  // All are asked about together: after a login they announce themselves in the same moment.
  const askCloud = shareAnswers(String, async (deviceIds: string[]): Promise<BatchSystemInfo[]> => {
    const answer = cloudService.requestBatchSystemInfo(getAccountToken(getState()), { deviceIds }).then(
      ({ data }) => data,
      (error) => {
        logger.log(TAG, 'requestBatchSystemInfo', describeFailure(error));
        return [];
      },
    );
    // It waits for a device that has just lost its power, and the app for it, unless the cloud itself is away.
    return (await cloudHealthCheck.hasConnection()) ? answer : [];
  });

  async function findThroughCloud({ localDeviceId, cloudDeviceId }: DeviceRecord) {
    if (!cloudDeviceId || !getAccountToken(getState())) return undefined;
    // Of a device that it doesn't reach it knows at most where that once was.
    if (isAway(getConnection(localDeviceId)?.status)) return undefined;
    const deviceIds = getAllDevices(getState()).flatMap((device) =>
      hasRESTCapability(device.hardwareRevision) ? device.cloudDeviceId || [] : [],
    );
    const answer = await askCloud(deviceIds);
    return answer.find(({ device_id }) => device_id === localDeviceId)?.local?.ip_address;
  }

  const isThere = shareAnswers(
    ([ipAddress, { accessToken }]: [string, DeviceRecord]) => `${ipAddress} ${accessToken}`,
    (question) => isAt(...question),
  );

  return {
    findThroughCloud,

    /** `heard` is where somebody says that the device is. */
    async find(device: DeviceRecord, heard?: string): Promise<string | undefined> {
      const told = await findThroughCloud(device);
      for (const address of [told, knownAddressOf(device.localDeviceId)])
        if (address && (address === heard || (await isThere([address, device])))) return address;
      return told ? undefined : heard;
    },
  };
}
