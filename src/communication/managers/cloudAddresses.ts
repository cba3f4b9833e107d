/*
 * Finds a device's address at home by sharing one batch request among callers. The first call
 * stores the question with its pending answer, and later calls about a device in it wait for the
 * same promise until the question is too old. A failure or a late answer becomes an empty list, so
 * the caller gets undefined and no exception.
 */
import { getAccountToken } from '#/core/account/accountSlice';
import { logger } from '#/core/logging/logger';
import { describeFailure } from '#/core/requests/request';
import { getState } from '#/core/store/storeAccess';
import { ageOf, sleep } from '#/core/time';
import { type DeviceRecord, getAllDevices } from '#/devices/devicesSlice';
import { hasRESTCapability } from '#/devices/hasRESTCapability';
import { type BatchSystemInfo, cloudService } from '../cloud/api/cloudService';
import { connectionTimes } from '../connectionTimes';

const TAG = 'LocalRestConnectionManager';

export type FindThroughCloud = (device: DeviceRecord) => Promise<string | undefined>;

/**
 * Asks the cloud where a device was last heard. It is asked about all of them together: right after a
 * login nobody knows where any of them is, and they announce themselves in the same moment.
 */
export function createCloudAddresses(): FindThroughCloud {
  let question: { at: number; deviceIds: string[]; answer: Promise<BatchSystemInfo[]> } | undefined;

  async function ask(deviceIds: string[]): Promise<BatchSystemInfo[]> {
    try {
      const answer = cloudService.requestBatchSystemInfo(getAccountToken(getState()), { deviceIds });
      // If the sleep wins the race, there is no data and the list is empty. A later failure of the
      // request is then ignored.
      const inTime = await Promise.race([answer, sleep(connectionTimes.addressQuestion)]);
      return inTime?.data ?? [];
    } catch (error) {
      logger.log(TAG, 'requestBatchSystemInfo', describeFailure(error));
      return [];
    }
  }

  return async function findThroughCloud({ localDeviceId, cloudDeviceId }) {
    if (!cloudDeviceId || !getAccountToken(getState())) return undefined;
    const isAsked = question?.deviceIds.includes(cloudDeviceId);
    // A device that is missing from the last question, for example one added since, causes a new
    // question at once.
    if (!question || !isAsked || ageOf(question.at) >= connectionTimes.addressQuestion) {
      const deviceIds = getAllDevices(getState()).flatMap((device) =>
        hasRESTCapability(device.hardwareRevision) ? device.cloudDeviceId || [] : [],
      );
      // Stored before anything is awaited, so calls in the same moment find it. An empty answer is
      // shared for as long as a full one.
      question = { at: Date.now(), deviceIds, answer: ask(deviceIds) };
    }
    const answer = await question.answer;
    // The request names devices by their id in the cloud, but the entries of the answer are
    // matched by the local id.
    return answer.find(({ device_id }) => device_id === localDeviceId)?.local?.ip_address;
  };
}
