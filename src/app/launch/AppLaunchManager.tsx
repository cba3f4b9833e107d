import { type ReactNode, useEffect, useRef } from 'react';
import { useSelector } from 'react-redux';
import { useCloudConnections } from '#/communication/ConnectionProvider';
import { getLoading, isLoggedIn } from '#/core/account/accountSlice';
import { useAppLaunchStore } from '#/core/appLaunchStore';
import { launchDevices } from './launchDevices';

/** Starts to connect the devices when the user's settings have loaded, and stops when the user has logged out. */
export function AppLaunchManager({ children }: { children: ReactNode }) {
  const isUserLoggedIn = Boolean(useSelector(isLoggedIn));
  // After a start without a user, `settings` is 'loaded' even while a login is still fetching the user's settings. So
  // `isLoading` is checked as well.
  const isLoading = useSelector(getLoading);
  const settings = useAppLaunchStore(({ userSettingsReadyState }) => userSettingsReadyState);
  const connections = useCloudConnections();
  const endLaunch = useRef<() => void>(null);

  const end = () => {
    endLaunch.current?.();
    endLaunch.current = null;
  };
  useEffect(() => {
    if (isUserLoggedIn && !isLoading && settings === 'loaded')
      endLaunch.current ??= launchDevices(connections);
    if (!isUserLoggedIn && settings === 'cleanedAfterLogout') end();
  }, [isUserLoggedIn, isLoading, settings]);
  useEffect(() => end, []);

  return children;
}
