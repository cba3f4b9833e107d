import { type PropsWithChildren, useEffect } from 'react';
import { useLocalRestConnectionContext } from './ConnectionProvider';
import { handleCloudEvents } from './cloud/handleCloudEvents';
import { keepRegistered } from './cloud/socket/keepRegistered';
import { socket } from './cloud/socket/socket';

const socketManager = { socket };

/** Listens to the cloud as long as the app runs, in the name of whoever is logged in. */
export function SocketProvider({ children }: PropsWithChildren) {
  const { runRestConnectionDiscoveryInterval } = useLocalRestConnectionContext();
  useEffect(
    () => handleCloudEvents(socket, runRestConnectionDiscoveryInterval),
    [runRestConnectionDiscoveryInterval],
  );
  useEffect(() => keepRegistered(socket), []);
  return children;
}

export const useSocketManager = () => socketManager;
