import type { ConnectionStatus } from '#/communication/connections/connection';
import { useGroupConnection } from '#/communication/connections/connectionReaders';
import type { DeviceRef } from '#/devices/deviceRef';
import { getTargets } from './groupMembers';

/** How those members of a group or room are connected that its controls speak to: of a room with lamps, only they. */
export const useGroupConnectionStatus = (group: {
  devices: readonly DeviceRef[];
}): ConnectionStatus | undefined =>
  useGroupConnection(getTargets(group).map(({ localDeviceId }) => localDeviceId)).connectionStatus;
