import { onAppStateChange } from '#/platform/appState';
import { useConnectionStore } from '../connections/connectionStore';
import { createCloudConnections } from './cloudConnections';
import { followHomeNetwork } from './followHomeNetwork';
import { createLocalRestConnections } from './localRestConnections';
import { listenForDevices } from './localTcpConnections';
import type { ManagerDependencies } from './managerDependencies';
import { pollDevices } from './pollDevices';
import { startHeartbeat } from './startHeartbeat';

export type ConnectionManagers = ReturnType<typeof createConnectionManagers>;

/**
 * Keeps one live connection to every device, over the best available route. `start` returns a function that stops this,
 * but leaves existing connections open.
 */
export function createConnectionManagers(dependencies: ManagerDependencies) {
  const cloud = createCloudConnections(dependencies);
  const localRest = createLocalRestConnections(dependencies, cloud);

  return {
    cloud,
    localRest,
    start(): () => void {
      const stops = [
        cloud.start(),
        listenForDevices(dependencies, cloud),
        localRest.start(),
        followHomeNetwork(),
        startHeartbeat(),
        pollDevices(dependencies),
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
