/*
 * Lets a component send a command to the members of a group or room and ask for their states. The
 * members come from the Redux store and are narrowed by the connection store, and each send uses
 * the ids from the latest render.
 */
import { useCallback } from 'react';
import { useSelector } from 'react-redux';
import { useShallow } from 'zustand/react/shallow';
import { ConnectionType } from '#/communication/connections/connection';
import { useConnectionStore } from '#/communication/connections/connectionStore';
import type { DeviceMessage } from '#/communication/messages/deviceMessage';
import { logger } from '#/core/logging/logger';
import { ownEntry } from '#/core/ownEntry';
import { useCommandState } from '../deviceStateContext';
import { getEntity } from './groupMembers';
import { type CommandOutcome, sendToGroup } from './sendToGroup';

const TAG = 'useCommandGroupState';

/**
 * Returns functions that send commands to the members of a group or room, and fetch their states. By default, commands
 * are only sent to members with a local connection.
 */
export function useCommandGroupState(entityId: string | undefined, isLocalOnly = true) {
  const { sendCommand, fetchState } = useCommandState();
  const entity = useSelector(getEntity(entityId));
  // An unknown id gives an empty list. All members count here, not only the lamps.
  const members = entity?.devices.map(({ localDeviceId }) => localDeviceId) ?? [];
  // The filter creates a new array on each run, so without `useShallow` every result would count
  // as a change. Only the connection's type is checked, not its status.
  const targets = useConnectionStore(
    useShallow(({ connections }) =>
      members.filter((id) => !isLocalOnly || ownEntry(connections, id)?.type === ConnectionType.local),
    ),
  );

  const sendGroupCommand = useCallback(
    async (type: string, payload: DeviceMessage): Promise<CommandOutcome[]> => {
      if (targets.length === 0) {
        const missing = isLocalOnly ? 'local devices' : 'devices in the selected group';
        logger.log(TAG, `No ${missing} available to send the command.`);
        return [];
      }
      logger.log(TAG, `Sending command to ${isLocalOnly ? 'local devices' : 'group devices'}...`);
      return sendToGroup(targets, type, payload, sendCommand);
    },
    [targets, isLocalOnly, sendCommand],
  );

  // Asks all members, whatever `isLocalOnly` says, and doesn't wait for their answers.
  const fetchGroupState = useCallback(() => {
    for (const { localDeviceId } of entity?.devices ?? []) fetchState(localDeviceId);
  }, [entity, fetchState]);

  return { sendGroupCommand, fetchGroupState };
}
