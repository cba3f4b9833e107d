import { getLocationPermission } from '#/platform/location';
import { getNetworkState } from '#/platform/network';
import { sleep } from './time';

const ANSWER_TIMEOUT_MS = 300;

/** Whether the phone has internet access now. Undefined if that is unknown. */
export const checkInternetConnection = async (): Promise<boolean | undefined> =>
  (await getNetworkState()).isInternetReachable;

/** Whether the phone is known to be offline. Resolves to false if the check fails or takes too long. */
export const isPhoneOffline = (): Promise<boolean> =>
  Promise.race([checkInternetConnection(), sleep(ANSWER_TIMEOUT_MS)]).then(
    (isOnline) => isOnline === false,
    () => false,
  );

/** Returns the current permission. Never asks the user. */
export const checkLocationPermission = async (): Promise<'granted' | 'blocked'> =>
  (await getLocationPermission()) === 'granted' ? 'granted' : 'blocked';
