import { type PropsWithChildren, useEffect } from 'react';
import { useLocalRestConnectionContext } from './ConnectionProvider';
import { handleCloudEvents } from './cloud/handleCloudEvents';
import { keepRegistered } from './cloud/socket/keepRegistered';
import { socket } from './cloud/socket/socket';

const socketManager = { socket };

/** Handles the cloud's socket events while the app runs, and keeps the socket registered for the current user. */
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
