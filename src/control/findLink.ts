/*
 * Reads a device's connection from the store at the moment of the call, without subscribing to
 * later changes, so a link that is kept for later can be out of date.
 */
import type { DeviceClient } from '#/communication/clients/deviceClient';
import { type Connection, ConnectionStatus } from '#/communication/connections/connection';
import { useConnectionStore } from '#/communication/connections/connectionStore';

type Link = Pick<Connection, 'type'> & { client: DeviceClient };

export const isConnected = (localDeviceId: string): boolean =>
  useConnectionStore.getState().getConnection(localDeviceId)?.status === ConnectionStatus.connected;

/** The way to a device at this moment; nothing while it cannot be reached. */
export function findLink(localDeviceId: string): Link | undefined {
  const connection = useConnectionStore.getState().getConnection(localDeviceId);
  // The status alone isn't enough, as callers send their messages through the client.
  if (connection?.status !== ConnectionStatus.connected || !connection.client) return undefined;
  return { type: connection.type, client: connection.client };
}
