/*
 * Tells a component why the cloud is unusable: the health check decides whether there is trouble,
 * and the phone's reachability only picks the reason.
 */
import { useSelector } from 'react-redux';
import { getNetStateIsInternetReachable } from '#/devices/wifiSlice';
import { useCloudHealthCheckStore } from './cloudHealthCheck';

export function useCloudTrouble(): 'cloudIsDown' | 'phoneIsOffline' | undefined {
  const isCloudUp = useCloudHealthCheckStore(({ isConnected }) => isConnected);
  const isInternetReachable = useSelector(getNetStateIsInternetReachable);
  if (isCloudUp) return undefined;
  // Unknown reachability counts as a cloud failure.
  return isInternetReachable === false ? 'phoneIsOffline' : 'cloudIsDown';
}
