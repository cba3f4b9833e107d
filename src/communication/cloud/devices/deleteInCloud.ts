import { sleep } from '#/core/time';
import type { RemovedDevice } from '#/devices/devicesSlice';
import { connectionTimes } from '../../connectionTimes';
import { cloudService } from '../api/cloudService';

/** Deletions on their way, by the local id of their device. */
const deletions = new Map<string, Promise<void>>();

export async function deleteInCloud(
  token: string,
  { localDeviceId, cloudDeviceId }: RemovedDevice,
): Promise<void> {
  if (!cloudDeviceId) return;
  const deletion = cloudService.deleteDevice(token, cloudDeviceId);
  const end = () => {
    if (deletions.get(localDeviceId) === ended) deletions.delete(localDeviceId);
  };
  const ended = deletion.then(end, end);
  deletions.set(localDeviceId, ended);
  await deletion;
}

/**
 * The cloud keeps the id of a device that it knows: a deletion still on its way would take a new
 * registration of the same device along. A set-up waits for this, so it has an end of its own.
 */
export async function untilDeleted(localDeviceId: string): Promise<void> {
  const deletion = deletions.get(localDeviceId);
  if (deletion) await Promise.race([deletion, sleep(connectionTimes.cloudRequest)]);
}
