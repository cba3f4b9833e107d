/*
 * Looks up in the connection store whether a device is connected, and through which client. Both
 * functions read the store at each call, so callers should ask again rather than keep an answer.
 */
import type { DeviceClient } from '../clients/deviceClient';
import { type Connection, ConnectionStatus } from './connection';
import { useConnectionStore } from './connectionStore';

type Link = Pick<Connection, 'type'> & { client: DeviceClient };

export const isConnected = (localDeviceId: string): boolean =>
  useConnectionStore.getState().getConnection(localDeviceId)?.status === ConnectionStatus.connected;

/** Returns undefined if the device isn't connected. */
export function findLink(localDeviceId: string): Link | undefined {
  const connection = useConnectionStore.getState().getConnection(localDeviceId);
  // A record can be connected and yet have no client; isConnected is then true, but there is no
  // link.
  if (connection?.status !== ConnectionStatus.connected || !connection.client) return undefined;
  return { type: connection.type, client: connection.client };
}
