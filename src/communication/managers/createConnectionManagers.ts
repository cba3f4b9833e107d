import { onAppStateChange } from '#/platform/appState';
import { useConnectionStore } from '../connections/connectionStore';
import { askForChanges } from './askForChanges';
import { createCloudConnections } from './cloudConnections';
import { followHomeNetwork } from './followHomeNetwork';
import { createLocalRestConnections } from './localRestConnections';
import { listenForDevices } from './localTcpConnections';
import type { Surroundings } from './surroundings';
import { watchLinks } from './watchLinks';

export type ConnectionManagers = ReturnType<typeof createConnectionManagers>;

/**
 * Keeps one live connection to every device, over the best route there is. `start` answers how to
 * stop; what is connected stays so.
 */
export function createConnectionManagers(surroundings: Surroundings) {
  const cloud = createCloudConnections(surroundings);
  const localRest = createLocalRestConnections(surroundings, cloud);

  return {
    cloud,
    localRest,
    start(): () => void {
      const stops = [
        cloud.start(),
        listenForDevices(surroundings, cloud),
        localRest.start(),
        followHomeNetwork(),
        watchLinks(),
        askForChanges(surroundings),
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
