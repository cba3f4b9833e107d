import { getAccountToken } from '#/core/account/accountSlice';
import { warnS } from '#/core/logging/log';
import { describeFailure, RequestFailure } from '#/core/requests/request';
import { getState } from '#/core/store/storeAccess';
import { getNextPause, sleep } from '#/core/time';
import { type DeviceRecord, getDeviceById, type RemovedDevice } from '#/devices/devicesSlice';
import { connectionTimes } from '../../connectionTimes';
import { cloudService } from '../api/cloudService';
import { homeExchange } from '../sync/sharedLists';

interface Deletion {
  /** The newest attempt. */
  request: Promise<unknown>;
  /** While the device is being registered again. */
  isPaused: boolean;
}

/** Deletions that have not succeeded yet, by the local id of their device. */
const deletions = new Map<string, Deletion>();

const failureOf = (request: Promise<unknown>): Promise<unknown> =>
  request.then(
    () => undefined,
    (error) => error,
  );

const isUnheard = (error: unknown): boolean =>
  error instanceof RequestFailure && (error.answer?.status ?? 500) >= 500;

/**
 * Takes a device out of the account's list in the cloud, and fails with the first attempt. That may
 * have been sent from a new device's own Wi-Fi: the app goes on trying until the cloud has heard of
 * it, the device has been set up again, or the app or the login ends.
 */
export async function deleteInCloud(
  token: string,
  { localDeviceId, cloudDeviceId }: RemovedDevice,
): Promise<void> {
  if (!cloudDeviceId) return;
  const send = () => cloudService.deleteDevice(token, cloudDeviceId);
  const deletion: Deletion = { request: send(), isPaused: false };
  deletions.set(localDeviceId, deletion);

  /** Whoever has set it up again may have yet to register it. */
  const isBack = ({ onboardingComplete, cloudDeviceId: id }: Partial<DeviceRecord> = {}) =>
    Boolean(onboardingComplete || id);
  const isWanted = () =>
    deletions.get(localDeviceId) === deletion &&
    getAccountToken(getState()) === token &&
    !isBack(getDeviceById(localDeviceId)(getState()));
  async function goOn(): Promise<void> {
    let pause = connectionTimes.deletionRetry;
    while (isUnheard(await failureOf(deletion.request))) {
      await sleep(pause);
      pause = getNextPause(pause);
      // Another phone may have set it up again since, and the cloud keeps the id of a device.
      await homeExchange.untilRead();
      if (deletion.isPaused) continue;
      if (!isWanted()) break;
      deletion.request = send();
    }
    if (deletions.get(localDeviceId) === deletion) deletions.delete(localDeviceId);
  }
  void goOn();
  await deletion.request;
}

/** For a device that nobody waits for, unless another phone has set it up since: the cloud keeps the id of a device. */
export async function dropRegistration(device: RemovedDevice): Promise<void> {
  const token = getAccountToken(getState());
  await homeExchange.untilRead();
  if (getAccountToken(getState()) !== token || getDeviceById(device.localDeviceId)(getState())) return;
  try {
    await deleteInCloud(token, device);
  } catch (error) {
    warnS('dropRegistration', 'The cloud still lists a device', describeFailure(error).message);
  }
}

/**
 * The cloud keeps the id of a device that it knows: a deletion still on its way would take a new
 * registration of the same device along. So that waits for the one, but not for ever.
 */
export async function whileNotDeleted<T>(localDeviceId: string, register: () => Promise<T>): Promise<T> {
  const deletion = deletions.get(localDeviceId);
  if (!deletion) return register();
  deletion.isPaused = true;
  try {
    await Promise.race([failureOf(deletion.request), sleep(connectionTimes.cloudRequest)]);
    return await register();
  } finally {
    deletion.isPaused = false;
  }
}
