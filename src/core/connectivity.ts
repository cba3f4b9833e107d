import { getLocationPermission } from '#/platform/location';
import { getNetworkState } from '#/platform/network';
import { sleep } from './time';

const PATIENCE_MS = 300;

/** Asks once; everything but true means offline. */
export const checkInternetConnection = async (): Promise<boolean | undefined> =>
  (await getNetworkState()).isInternetReachable;

/** Whether the phone itself is to blame when nobody is reached; one that doesn't say so at once is not. */
export const isPhoneOffline = (): Promise<boolean> =>
  Promise.race([checkInternetConnection(), sleep(PATIENCE_MS)]).then(
    (isOnline) => isOnline === false,
    () => false,
  );

/** Looks without asking the user. */
export const checkLocationPermission = async (): Promise<'granted' | 'blocked'> =>
  (await getLocationPermission()) === 'granted' ? 'granted' : 'blocked';
