import { getAccountToken } from '#/core/account/accountSlice';
import { warnS } from '#/core/logging/log';
import { describeFailure, RequestFailure } from '#/core/requests/request';
import { getState } from '#/core/store/storeAccess';
import { getNextRetryDelay, sleep } from '#/core/time';
import { type DeviceRecord, getDeviceById, type RemovedDevice } from '#/devices/devicesSlice';
import { connectionTimeouts } from '../../connectionTimeouts';
import { cloudService } from '../api/cloudService';
import { homeSync } from '../sync/sharedLists';

interface Deletion {
  /** The latest attempt to delete the device. */
  request: Promise<unknown>;
  /** True while the device is being registered again. */
  isPaused: boolean;
}

/** Deletions that have not succeeded yet, by the local id of their device. */
const deletions = new Map<string, Deletion>();

const failureOf = (request: Promise<unknown>): Promise<unknown> =>
  request.then(
    () => undefined,
    (error) => error,
  );

const canRetry = (error: unknown): boolean =>
  error instanceof RequestFailure && (error.answer?.status ?? 500) >= 500;

/**
 * Deletes a device from the account in the cloud. Rejects if the first attempt fails, for example because the phone is
 * still in the Wi-Fi of a new device. Retries go on in the background until the cloud has answered, the device has been
 * set up again, the user logs out or the app is closed.
 */
export async function deleteInCloud(
  token: string,
  { localDeviceId, cloudDeviceId }: RemovedDevice,
): Promise<void> {
  if (!cloudDeviceId) return;
  const send = () => cloudService.deleteDevice(token, cloudDeviceId);
  const deletion: Deletion = { request: send(), isPaused: false };
  deletions.set(localDeviceId, deletion);

  /** Whether the device has been set up again. It may not be registered yet. */
  const isBack = ({ onboardingComplete, cloudDeviceId: id }: Partial<DeviceRecord> = {}) =>
    Boolean(onboardingComplete || id);
  const isWanted = () =>
    deletions.get(localDeviceId) === deletion &&
    getAccountToken(getState()) === token &&
    !isBack(getDeviceById(localDeviceId)(getState()));
  async function goOn(): Promise<void> {
    let pause = connectionTimeouts.deletionRetry;
    while (canRetry(await failureOf(deletion.request))) {
      await sleep(pause);
      pause = getNextRetryDelay(pause);
      // If another phone has set up the device again, the device must stay, because it has the same id in the cloud.
      await homeSync.untilRead();
      if (deletion.isPaused) continue;
      if (!isWanted()) break;
      deletion.request = send();
    }
    if (deletions.get(localDeviceId) === deletion) deletions.delete(localDeviceId);
  }
  void goOn();
  await deletion.request;
}

/**
 * Deletes the registration of a device that is no longer wanted, unless another phone has set up the device again. The
 * new registration would have the same id in the cloud, and would be deleted instead.
 */
export async function dropRegistration(device: RemovedDevice): Promise<void> {
  const token = getAccountToken(getState());
  await homeSync.untilRead();
  if (getAccountToken(getState()) !== token || getDeviceById(device.localDeviceId)(getState())) return;
  try {
    await deleteInCloud(token, device);
  } catch (error) {
    warnS(
      'dropRegistration',
      'A removed device could not be deleted in the cloud',
      describeFailure(error).message,
    );
  }
}

/**
 * Registers a device after a pending deletion of the same device has ended. The device keeps its id in the cloud, so a
 * deletion that arrives later would delete the new registration. This waits no longer than the timeout of a request.
 */
export async function afterPendingDeletion<T>(localDeviceId: string, register: () => Promise<T>): Promise<T> {
  const deletion = deletions.get(localDeviceId);
  if (!deletion) return register();
  deletion.isPaused = true;
  try {
    await Promise.race([failureOf(deletion.request), sleep(connectionTimeouts.cloudRequest)]);
    return await register();
  } finally {
    deletion.isPaused = false;
  }
}
