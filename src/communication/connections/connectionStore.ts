import { logger } from '#/core/logging/logger';
import { addTrace } from '#/core/logging/trace';
import { ownEntry } from '#/core/ownEntry';
import { createFrameStore } from '#/core/store/createFrameStore';
import type { DisconnectReason } from '../clients/disconnectReason';
import type { Connection, Connections } from './connection';

interface ConnectionStore {
  connections: Connections;
  setConnection(connection: Connection): void;
  getConnection(localDeviceId: string): Connection | undefined;
  getConnections(): Connections;
  removeConnection(localDeviceId: string): void;
  setAllConnections(connections: Connections): void;
  /** Requests the whole state of every device that has a client. */
  fetchState(): void;
  refreshAllConnectionsAfterWifiSwitch(disconnectReason: DisconnectReason): void;
}

/** The current connection of every device, by local device id. It isn't stored, so it is empty when the app starts. */
export const useConnectionStore = createFrameStore<ConnectionStore>((set, get) => {
  const clients = () => Object.values(get().connections).flatMap(({ client }) => client ?? []);
  return {
    connections: {},
    setConnection(connection) {
      const { localDeviceId } = connection;
      addTrace('useConnectionStore', { title: 'setConnection', data: { connectionId: localDeviceId } });
      set(({ connections }) => ({ connections: { ...connections, [localDeviceId]: connection } }));
    },
    getConnection: (localDeviceId) => ownEntry(get().connections, localDeviceId),
    getConnections: () => get().connections,
    removeConnection(localDeviceId) {
      const { [localDeviceId]: removed, ...connections } = get().connections;
      if (removed) set({ connections });
    },
    setAllConnections: (connections) => set({ connections }),
    fetchState() {
      for (const client of clients()) void client.request();
    },
    refreshAllConnectionsAfterWifiSwitch(disconnectReason) {
      logger.log('useConnectionStore', 'disconnectReason', disconnectReason);
      for (const client of clients()) client.disconnect({ disconnectReason });
    },
  };
});

// Release clients that are no longer in use. They may still have an open socket, but must not report anything about the
// device any more.
useConnectionStore.subscribe(({ connections }, { connections: before }) => {
  const held = new Set(Object.values(connections).map(({ client }) => client));
  for (const { client } of Object.values(before)) if (client && !held.has(client)) client.release();
});
