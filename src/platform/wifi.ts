import type { WifiNetwork } from '../../phone/calls';
import { callPhone } from './phoneLink';

export type { WifiNetwork };

export const scanWifiNetworks = (): Promise<WifiNetwork[]> => callPhone('wifiScan');

/** If joining fails, the error's message is the reason that the phone gives. */
export const joinWifi = (ssid: string, password: string): Promise<void> =>
  callPhone('wifiJoin', ssid, password);

/**
 * Binds all of the app's traffic to the current Wi-Fi, even without internet access, or releases it again. While the
 * traffic is bound to a device's own network, the app can reach neither the home nor the cloud.
 */
export const forceWifiUsage = (isBound: boolean): Promise<void> => callPhone('wifiBind', isBound);
