import { createContext, type PropsWithChildren, useContext, useEffect, useRef } from 'react';
import { handleCloudEvents, type RestDiscovery } from './handleCloudEvents';
import { keepRegistered } from './keepRegistered';
import { socket } from './socket';

const socketManager = { socket };
const SocketContext = createContext(socketManager);

interface Props {
  /** The local connections join in here; without them nothing is looked for. */
  runRestConnectionDiscoveryInterval?: RestDiscovery;
}

/** Listens to the cloud as long as the app runs, in the name of whoever is logged in. */
export function SocketProvider({ children, runRestConnectionDiscoveryInterval }: PropsWithChildren<Props>) {
  const discover = useRef(runRestConnectionDiscoveryInterval);
  discover.current = runRestConnectionDiscoveryInterval;
  useEffect(() => handleCloudEvents(socket, (id, reason) => discover.current?.(id, reason)), []);
  useEffect(() => keepRegistered(socket), []);
  return <SocketContext value={socketManager}>{children}</SocketContext>;
}

export const useSocketManager = () => useContext(SocketContext);
