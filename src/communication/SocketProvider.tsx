import { createContext, type PropsWithChildren, useContext, useEffect } from 'react';
import { useLocalRestConnectionContext } from './ConnectionProvider';
import { handleCloudEvents } from './cloud/handleCloudEvents';
import { keepRegistered } from './cloud/socket/keepRegistered';
import { socket } from './cloud/socket/socket';

const socketManager = { socket };
const SocketContext = createContext(socketManager);

/** Listens to the cloud as long as the app runs, in the name of whoever is logged in. */
export function SocketProvider({ children }: PropsWithChildren) {
  const { runRestConnectionDiscoveryInterval } = useLocalRestConnectionContext();
  useEffect(
    () => handleCloudEvents(socket, runRestConnectionDiscoveryInterval),
    [runRestConnectionDiscoveryInterval],
  );
  useEffect(() => keepRegistered(socket), []);
  return <SocketContext value={socketManager}>{children}</SocketContext>;
}

export const useSocketManager = () => useContext(SocketContext);
