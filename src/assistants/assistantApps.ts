/*
 * Tells whether an assistant's app is installed and opens its page in the Play Store. The app is
 * identified by its package name in both cases, taken from the shared table of apps.
 */
import { useCallback, useEffect, useState } from 'react';
import { warnS } from '#/core/logging/log';
import { onAppStateChange } from '#/platform/appState';
import { isInstalled as isAppInstalled } from '#/platform/installedApps';
import { openAddress } from '#/platform/links';

interface AppInfo {
  pkgName: string;
  urlScheme: string;
}

export const appInfos = {
  alexa: { pkgName: 'com.amazon.dee.app', urlScheme: 'alexa' },
  google_assistant: { pkgName: 'com.google.android.apps.googleassistant', urlScheme: 'googleassistant' },
} as const satisfies Record<string, AppInfo>;

/** Checks whether an assistant's app is installed, and again whenever the user returns to this app. */
export function useAppInstallChecker({ pkgName }: AppInfo) {
  // False until the first check has answered, so "not installed" can also mean "not known yet". A
  // failed check is logged and keeps the previous value.
  const [isInstalled, setIsInstalled] = useState(false);
  const check = useCallback(() => {
    isAppInstalled(pkgName).then(setIsInstalled, (error) => warnS('useAppInstallChecker', error));
  }, [pkgName]);
  useEffect(() => {
    check();
    return onAppStateChange((state) => state === 'active' && check());
  }, [check]);
  return { isInstalled, check };
}

export const openStorePage = ({ pkgName }: AppInfo): Promise<void> =>
  openAddress(`https://play.google.com/store/apps/details?id=${pkgName}`);

export const openAlexaDownloadPage = (): Promise<void> => openStorePage(appInfos.alexa);
