import { createContext, type PropsWithChildren, useContext, useEffect, useRef } from 'react';
import { useSelector } from 'react-redux';
import { getAccountToken, getProfile } from '#/core/accountSlice';
import { handleCloudEvents, type RestDiscovery, registerAccount } from './handleCloudEvents';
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

  const token = useSelector(getAccountToken);
  useEffect(() => {
    if (!token) return;
    // The cloud forgets an account only with its connection.
    return () => void socket.disconnect().connect();
  }, [token]);

  const { smoId } = useSelector(getProfile);
  useEffect(() => {
    if (smoId && token) registerAccount(socket);
  }, [smoId, token]);

  return <SocketContext value={socketManager}>{children}</SocketContext>;
}

export const useSocketManager = () => useContext(SocketContext);
