import { useSelector } from 'react-redux';
import { getNetStateIsInternetReachable } from '#/devices/wifiSlice';
import { useCloudHealthCheckStore } from './cloudHealthCheck';

/** Returns why the cloud can't be reached, as far as the app knows, or nothing if it can. */
export function useCloudTrouble(): 'cloudIsDown' | 'phoneIsOffline' | undefined {
  const isCloudUp = useCloudHealthCheckStore(({ isConnected }) => isConnected);
  const isInternetReachable = useSelector(getNetStateIsInternetReachable);
  if (isCloudUp) return undefined;
  return isInternetReachable === false ? 'phoneIsOffline' : 'cloudIsDown';
}
