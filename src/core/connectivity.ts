import { getLocationPermission } from '#/platform/location';
import { getNetworkState } from '#/platform/network';

/** Asks once; everything but true means offline. */
export const checkInternetConnection = async (): Promise<boolean | undefined> =>
  (await getNetworkState()).isInternetReachable;

/** Looks without asking the user. */
export const checkLocationPermission = async (): Promise<'granted' | 'blocked'> =>
  (await getLocationPermission()) === 'granted' ? 'granted' : 'blocked';
