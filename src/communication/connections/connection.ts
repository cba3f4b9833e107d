import type { DeviceClient } from '../clients/deviceClient';

export const ConnectionType = { local: 'local', cloud: 'cloud' } as const;
export type ConnectionType = (typeof ConnectionType)[keyof typeof ConnectionType];

export const ConnectionStatus = {
  connected: 'connected',
  /**
   * The cloud reports that the device is offline, or doesn't let this account use it. Also set after a link at home
   * has ended, if no other route to the device was found.
   */
  offline: 'offline',
  /** The device can't be reached, and the cloud hasn't reported it as offline. */
  unreachable: 'unreachable',
  connecting: 'connecting',
  /** Only for groups: some members are connected, and others are offline or unreachable. */
  connected_with_warning: 'connected_with_warning',
} as const;
export type ConnectionStatus = (typeof ConnectionStatus)[keyof typeof ConnectionStatus];

/** Whether a device, or at least one member of a group, can be controlled. */
export const isReachable = (status: ConnectionStatus | undefined): boolean =>
  status === ConnectionStatus.connected || status === ConnectionStatus.connected_with_warning;

/** A device that is connecting is neither away nor reachable yet. */
export const isAway = (status: ConnectionStatus | undefined): boolean =>
  status === ConnectionStatus.offline || status === ConnectionStatus.unreachable;

/** Only the connection managers write this record, and they always replace it as a whole. */
export interface Connection {
  localDeviceId: string;
  type: ConnectionType;
  status: Exclude<ConnectionStatus, 'connected_with_warning'>;
  /** During a handshake, this is still the client of the previous connection. */
  client?: DeviceClient;
  /** Missing if the device is connected through the cloud. */
  ipAddress?: string;
}

export type Connections = Record<string, Connection>;
