import { onAppStateChange } from '#/platform/appState';
import { useConnectionStore } from '../connections/connectionStore';
import { createCloudConnections } from './cloudConnections';
import { followHomeNetwork } from './followHomeNetwork';
import { createLocalRestConnections } from './localRestConnections';
import { createLocalTcpConnections } from './localTcpConnections';
import type { Surroundings } from './surroundings';

export type ConnectionManagers = ReturnType<typeof createConnectionManagers>;

/**
 * Keeps one live connection to every device, over the best road there is. `start` answers how to
 * stop; connections that exist stay until `closeAllConnections`.
 */
export function createConnectionManagers(surroundings: Surroundings) {
  const cloud = createCloudConnections(surroundings);
  const localTcp = createLocalTcpConnections(surroundings, cloud);
  const localRest = createLocalRestConnections(surroundings, cloud);

  return {
    cloud,
    localTcp,
    localRest,
    start(): () => void {
      const stops = [
        cloud.start(),
        localTcp.start(),
        localRest.start(),
        followHomeNetwork(),
        onAppStateChange((state) => {
          if (state === 'active') useConnectionStore.getState().fetchState();
        }),
      ];
      return () => {
        for (const stop of stops) stop();
      };
    },
  };
}
