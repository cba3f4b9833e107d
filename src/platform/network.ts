import type { NetworkState } from '../../phone/calls';
import { callPhone, phoneEvents, phoneLink } from './phoneLink';

export type { NetworkState };

export const getNetworkState = (): Promise<NetworkState> => callPhone('networkState');
export const onNetworkChange = (listener: (state: NetworkState) => void): (() => void) =>
  phoneEvents.networkChanged.listen(listener);

// The network may have changed while nobody could say so.
phoneLink.onStateChange((state) => {
  if (state === 'connected') getNetworkState().then(phoneEvents.networkChanged.emit, () => {}); // another page has the phone
});

/** Name of the Wi-Fi network the phone is in, or null when there is none or it may not be read. */
export const getWifiName = (): Promise<string | null> => callPhone('wifiName');

/** Address of a host at home or elsewhere, or null when nobody knows it. */
export const lookUpHost = (name: string): Promise<string | null> => callPhone('lookUpHost', name);

/** Round trip in milliseconds, or null when no answer came within `timeout`. */
export const ping = (host: string, timeout = 1000): Promise<number | null> =>
  callPhone('ping', host, timeout);
