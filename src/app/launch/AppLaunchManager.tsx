import { type ReactNode, useEffect, useRef } from 'react';
import { useSelector } from 'react-redux';
import { useCloudConnections } from '#/communication/ConnectionProvider';
import { getLoading, isLoggedIn } from '#/core/account/accountSlice';
import { useAppLaunchStore } from '#/core/appLaunchStore';
import { launchDevices } from './launchDevices';

/** Brings the devices up for every user whose settings have arrived, until that user has left. */
export function AppLaunchManager({ children }: { children: ReactNode }) {
  const isUserHere = Boolean(useSelector(isLoggedIn));
  // What was ready before a login says nothing of the settings that it brings.
  const isLoading = useSelector(getLoading);
  const settings = useAppLaunchStore(({ userSettingsReadyState }) => userSettingsReadyState);
  const connections = useCloudConnections();
  const endLaunch = useRef<() => void>(null);

  const end = () => {
    endLaunch.current?.();
    endLaunch.current = null;
  };
  useEffect(() => {
    if (isUserHere && !isLoading && settings === 'loaded') endLaunch.current ??= launchDevices(connections);
    if (!isUserHere && settings === 'cleanedAfterLogout') end();
  }, [isUserHere, isLoading, settings]);
  useEffect(() => end, []);

  return children;
}
