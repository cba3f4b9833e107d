/*
 * Derives one connection for a group from those of its members. The status comes from a chain of
 * rules in which the first match wins, and the flag for a connection at home is worked out
 * separately.
 */
import { type Connection, ConnectionStatus, ConnectionType, isAway } from './connection';

const { connected, connecting, connected_with_warning, offline, unreachable } = ConnectionStatus;

type MemberConnection = Pick<Connection, 'status' | 'type'> | undefined;

export interface GroupConnection {
  /** Undefined if the members with a known status don't determine the status of the group. */
  connectionStatus: ConnectionStatus | undefined;
  hasLocalConnected: boolean;
}

function sumUp(statuses: readonly (ConnectionStatus | undefined)[]): ConnectionStatus | undefined {
  if (statuses.includes(connecting)) return connecting;
  // Also true for an empty list, so a group without members is connected. An undefined status
  // fails the comparison.
  if (statuses.every((status) => status === connected)) return connected;
  if (statuses.includes(connected) && statuses.some(isAway)) return connected_with_warning;
  // Has to come before the last rule: two offline members stop here, while offline and unreachable
  // together go on and give unreachable.
  if (statuses.every((status) => status === offline)) return offline;
  return statuses.every(isAway) ? unreachable : undefined;
}

export const summariseGroup = (members: readonly MemberConnection[]): GroupConnection => ({
  connectionStatus: sumUp(members.map((member) => member?.status)),
  hasLocalConnected: members.some(
    (member) => member?.type === ConnectionType.local && member.status === connected,
  ),
});
