import { type ReactNode, useEffect, useRef } from 'react';
import { useSelector } from 'react-redux';
import { useCloudConnections } from '#/communication/ConnectionProvider';
import { isLoggedIn } from '#/core/account/accountSlice';
import { useAppLaunchStore } from '#/core/appLaunchStore';
import { launchDevices } from './launchDevices';

/** Brings the devices up for every user whose settings have arrived, until that user has left. */
export function AppLaunchManager({ children }: { children: ReactNode }) {
  const isUserHere = Boolean(useSelector(isLoggedIn));
  const settings = useAppLaunchStore(({ userSettingsReadyState }) => userSettingsReadyState);
  const connections = useCloudConnections();
  const endLaunch = useRef<() => void>(null);

  const end = () => {
    endLaunch.current?.();
    endLaunch.current = null;
  };
  useEffect(() => {
    if (isUserHere && settings === 'loaded') endLaunch.current ??= launchDevices(connections);
    if (!isUserHere && settings === 'cleanedAfterLogout') end();
  }, [isUserHere, settings]);
  useEffect(() => end, []);

  return children;
}
