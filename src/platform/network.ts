import type { NetworkState } from '../../phone/calls';
import { callPhone, phoneEvents, phoneLink } from './phoneLink';

export type { NetworkState };

export const getNetworkState = (): Promise<NetworkState> => callPhone('networkState');
export const onNetworkChange = (listener: (state: NetworkState) => void): (() => void) =>
  phoneEvents.networkChanged.listen(listener);

// The network may have changed while the phone was disconnected. The call only fails if another page takes over.
phoneLink.onStateChange((state) => {
  if (state === 'connected') getNetworkState().then(phoneEvents.networkChanged.emit, () => {});
});

/** Returns the name of the current Wi-Fi network, or null if there is none or the app isn't allowed to read it. */
export const getWifiName = (): Promise<string | null> => callPhone('wifiName');

/** Returns the IP address of a host in the home network or on the internet, or null if the name is unknown. */
export const lookUpHost = (name: string): Promise<string | null> => callPhone('lookUpHost', name);

/** Returns the round-trip time in milliseconds, or null if there is no answer within `timeout`. */
export const ping = (host: string, timeout = 1000): Promise<number | null> =>
  callPhone('ping', host, timeout);
