import { getState } from '#/core/store/storeAccess';
import { getDeviceById } from '#/devices/devicesSlice';
import { PendingCommands } from '../pendingCommands/PendingCommands';
import { useConnectionStore } from './connectionStore';
import { findLink } from './findLink';

const pendingCommands = new Map<string, PendingCommands>();

/** Returns a device's pending commands, which all its links share. */
export function pendingCommandsOf(localDeviceId: string): PendingCommands {
  const known = pendingCommands.get(localDeviceId);
  if (known) return known;
  const added = new PendingCommands(
    () => findLink(localDeviceId)?.client,
    () => getDeviceById(localDeviceId)(getState())?.productId,
  );
  pendingCommands.set(localDeviceId, added);
  return added;
}

// Discard a device's pending commands when its connection is removed, for example by a logout, so that they don't
// affect the device's next user.
useConnectionStore.subscribe(({ connections }, { connections: before }) => {
  for (const localDeviceId of Object.keys(before))
    if (!Object.hasOwn(connections, localDeviceId)) pendingCommands.delete(localDeviceId);
});
