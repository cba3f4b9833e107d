/*
 * Narrows a group to the devices that its controls apply to, and reads a single connection status
 * for all of them together.
 */
import type { ConnectionStatus } from '#/communication/connections/connection';
import { useGroupConnection } from '#/communication/connections/connectionReaders';
import type { DeviceRef } from '#/devices/deviceRef';
import { getTargets } from './groupMembers';

/** If the group has lamps, only the lamps count. */
export const useGroupConnectionStatus = (group: {
  devices: readonly DeviceRef[];
}): ConnectionStatus | undefined =>
  useGroupConnection(getTargets(group).map(({ localDeviceId }) => localDeviceId)).connectionStatus;
