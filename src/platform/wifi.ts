import type { WifiNetwork } from '../../phone/calls';
import { callPhone } from './phoneLink';

export type { WifiNetwork };

/** The networks that the phone hears now. */
export const scanWifiNetworks = (): Promise<WifiNetwork[]> => callPhone('wifiScan');

/** Fails with the phone's reason as the error's message. */
export const joinWifi = (ssid: string, password: string): Promise<void> =>
  callPhone('wifiJoin', ssid, password);

/**
 * Binds all of the app's traffic to the present Wi-Fi, though that may have no internet, or releases it.
 * Bound to a device's own network, the app reaches neither the home nor the cloud.
 */
export const forceWifiUsage = (isBound: boolean): Promise<void> => callPhone('wifiBind', isBound);
