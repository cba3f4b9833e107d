import type { RemovedDevice } from '#/devices/devicesSlice';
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
 * registration of the same device along.
 */
export const untilDeleted = async (localDeviceId: string): Promise<void> => deletions.get(localDeviceId);
