import type { NetworkState, PhoneCalls } from './calls.ts';
import { fetchFromHome } from './fetchFromHome.ts';
import { homeEndpoints, type JoinAnswer, type NearbyNetwork } from './homeRequests.ts';
import type { BoundNetwork } from './hosts.ts';
import type { NetworkSettings } from './network.ts';

type WifiCalls = Pick<PhoneCalls, Extract<keyof PhoneCalls, `wifi${string}`>>;

/** The network state in a new device's own network, which has no internet access. */
const IN_DEVICE_NETWORK = { isInternetReachable: false, ipAddress: '10.42.42.11', subnet: '255.255.255.0' };

/** How long the phone takes to return to its usual network, in milliseconds. */
const RETURN_DELAY = 2000;
/** How often the phone checks whether the device's network still exists, in milliseconds. */
const CHECK_INTERVAL = 1000;

interface WifiOptions {
  /** The simulated home's `controlUrl`. */
  home: string | null;
  readonly network: NetworkSettings;
  switchTo(wifiName: string | null): void;
  /** Closes all connections to and from the affected addresses. */
  disconnect(isAffected: (address: string) => boolean): void;
}

export interface Wifi {
  calls: WifiCalls;
  /** Null unless the app's traffic is bound to a device's own network. */
  readonly boundNetwork: BoundNetwork | null;
  /** Corrects the IP address and internet access if the phone is in a new device's own network. */
  adjustState(state: NetworkState): NetworkState;
  release(): void;
  close(): void;
}

/** The phone's Wi-Fi: the networks in range, the current one, and where the app's traffic goes. */
export function createWifi(phone: WifiOptions): Wifi {
  let usualNetwork = phone.network.wifiName;
  let lastScan: NearbyNetwork[] | null = null;
  let boundNetwork: BoundNetwork | null = null;
  let returnTimer: NodeJS.Timeout | undefined;
  let watchTimer: NodeJS.Timeout | undefined;

  async function scan(): Promise<NearbyNetwork[]> {
    lastScan = phone.home ? await fetchFromHome<NearbyNetwork[]>(phone.home, homeEndpoints.networks) : [];
    return lastScan;
  }

  const findNetwork = (ssid: string | null) => lastScan?.find((network) => network.ssid === ssid);
  const getDeviceAddress = () => findNetwork(phone.network.wifiName)?.deviceAddress ?? null;

  function switchTo(wifiName: string | null) {
    const device = getDeviceAddress();
    phone.switchTo(wifiName);
    if (device) phone.disconnect((address) => address === device);
  }

  function scheduleReturn() {
    clearTimeout(returnTimer);
    returnTimer = setTimeout(() => {
      if (phone.network.returnsHome && phone.network.type === 'wifi') switchTo(usualNetwork);
    }, RETURN_DELAY);
  }

  /**
   * Returns to the usual network once the device's network is gone. A device closes its network when it has been set up
   * or has lost power.
   */
  function watch(ssid: string) {
    clearInterval(watchTimer);
    watchTimer = setInterval(async () => {
      const networks = await scan().catch(() => null); // the simulated home has ended
      if (phone.network.wifiName !== ssid) return clearInterval(watchTimer);
      if (!networks || findNetwork(ssid)) return;
      clearInterval(watchTimer);
      if (boundNetwork) boundNetwork = { deviceAddress: null };
      switchTo(null);
      scheduleReturn();
    }, CHECK_INTERVAL);
  }

  function release() {
    boundNetwork = null;
    if (getDeviceAddress()) scheduleReturn();
  }

  return {
    calls: {
      wifiName: async () => phone.network.wifiName,
      wifiScan: async () => (await scan()).map(({ ssid, level }) => ({ SSID: ssid, level })),
      async wifiJoin(ssid, password) {
        await scan();
        const network = findNetwork(ssid);
        if (!network || !phone.home) throw new Error(`There is no Wi-Fi network "${ssid}" in range`);
        const { isRightPassword } = await fetchFromHome<JoinAnswer>(phone.home, homeEndpoints.join, {
          ssid,
          password,
        });
        if (!isRightPassword) throw new Error(`The password for "${ssid}" is wrong`);
        clearTimeout(returnTimer);
        if (!network.deviceAddress) usualNetwork = ssid;
        else if (!getDeviceAddress()) usualNetwork = phone.network.wifiName ?? usualNetwork;
        switchTo(ssid);
        if (network.deviceAddress) watch(ssid);
      },
      async wifiBind(isBound) {
        if (!isBound) return release();
        await scan();
        const deviceAddress = getDeviceAddress();
        boundNetwork = deviceAddress ? { deviceAddress } : null;
        if (!boundNetwork) return;
        clearTimeout(returnTimer);
        phone.disconnect((address) => address !== deviceAddress);
      },
    },
    get boundNetwork() {
      return boundNetwork;
    },
    adjustState: (state) => (getDeviceAddress() ? { ...state, ...IN_DEVICE_NETWORK } : state),
    release,
    close() {
      clearTimeout(returnTimer);
      clearInterval(watchTimer);
    },
  };
}
