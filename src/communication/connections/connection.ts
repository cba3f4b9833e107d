import type { DeviceClient } from '../clients/deviceClient';

export const ConnectionType = { local: 'local', cloud: 'cloud' } as const;
export type ConnectionType = (typeof ConnectionType)[keyof typeof ConnectionType];

export const ConnectionStatus = {
  connected: 'connected',
  /** The cloud says that the device is not there, or refuses it to this account. */
  offline: 'offline',
  /** Nobody could tell. */
  unreachable: 'unreachable',
  /** A device shakes hands. */
  connecting: 'connecting',
  /** Sums up a group of which some members are connected; never the status of one device. */
  connected_with_warning: 'connected_with_warning',
} as const;
export type ConnectionStatus = (typeof ConnectionStatus)[keyof typeof ConnectionStatus];

/** Whether there is somebody to switch: one device, or at least one of a group. */
export const isReachable = (status: ConnectionStatus | undefined): boolean =>
  status === ConnectionStatus.connected || status === ConnectionStatus.connected_with_warning;

/** Whether a device is known to be gone. One that is connecting is neither away nor reachable yet. */
export const isAway = (status: ConnectionStatus | undefined): boolean =>
  status === ConnectionStatus.offline || status === ConnectionStatus.unreachable;

/** The one live link to a device. Only the connection managers write it, and always whole. */
export interface Connection {
  localDeviceId: string;
  type: ConnectionType;
  status: Exclude<ConnectionStatus, 'connected_with_warning'>;
  /** While a device shakes hands, the client of the record before. */
  client?: DeviceClient;
  /** Of a link at home. */
  ipAddress?: string;
}

export type Connections = Record<string, Connection>;
