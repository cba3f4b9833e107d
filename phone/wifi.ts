import { askHome } from './askHome.ts';
import type { NetworkState, PhoneCalls } from './calls.ts';
import { type AirNetwork, type JoinAnswer, questions } from './homeQuestions.ts';
import type { Away } from './hosts.ts';
import type { NetworkSettings } from './network.ts';

type WifiCalls = Pick<PhoneCalls, Extract<keyof PhoneCalls, `wifi${string}`>>;

/** What a new device hands the phone in its own network, which leads nowhere else. */
const IN_DEVICE_NETWORK = { isInternetReachable: false, ipAddress: '10.42.42.11', subnet: '255.255.255.0' };

/** How soon a phone that is wanted nowhere else is back in its usual network. */
const WAY_HOME = 2000;
/** How often it looks whether the device's network is still there. */
const LOOK_EVERY = 1000;

interface WifiOptions {
  /** Control address of the simulated home. */
  home: string | null;
  readonly network: NetworkSettings;
  enter(wifiName: string | null): void;
  /** There is no way any more to these addresses, nor from them. */
  cut(isCut: (address: string) => boolean): void;
}

export interface Wifi {
  calls: WifiCalls;
  /** Null while the app's traffic goes its usual way. */
  readonly away: Away | null;
  /** The network state as it is where the phone is now. */
  describe(state: NetworkState): NetworkState;
  release(): void;
  close(): void;
}

/** The phone's Wi-Fi: what it hears, where it is, and which way the app's traffic goes. */
export function createWifi(phone: WifiOptions): Wifi {
  let usual = phone.network.wifiName;
  let heard: AirNetwork[] | null = null;
  let away: Away | null = null;
  let wayHome: NodeJS.Timeout | undefined;
  let looking: NodeJS.Timeout | undefined;

  async function listen(): Promise<AirNetwork[]> {
    heard = phone.home ? await askHome<AirNetwork[]>(phone.home, questions.networks) : [];
    return heard;
  }

  const find = (ssid: string | null) => heard?.find((network) => network.ssid === ssid);
  const deviceAround = () => find(phone.network.wifiName)?.deviceAddress ?? null;

  function enter(wifiName: string | null) {
    const device = deviceAround();
    phone.enter(wifiName);
    if (device) phone.cut((address) => address === device);
  }

  function goHome() {
    clearTimeout(wayHome);
    wayHome = setTimeout(() => {
      if (phone.network.returnsHome && phone.network.type === 'wifi') enter(usual);
    }, WAY_HOME);
  }

  /** A device that was set up, or lost its power, closes its network. */
  function watch(ssid: string) {
    clearInterval(looking);
    looking = setInterval(async () => {
      const networks = await listen().catch(() => null); // a home that ends has no news
      if (phone.network.wifiName !== ssid) return clearInterval(looking);
      if (!networks || find(ssid)) return;
      clearInterval(looking);
      if (away) away = { deviceAddress: null };
      enter(null);
      goHome();
    }, LOOK_EVERY);
  }

  function release() {
    away = null;
    if (deviceAround()) goHome();
  }

  return {
    calls: {
      wifiName: async () => phone.network.wifiName,
      wifiScan: async () => (await listen()).map(({ ssid, level }) => ({ SSID: ssid, level })),
      async wifiJoin(ssid, password) {
        await listen();
        const network = find(ssid);
        if (!network || !phone.home) throw new Error(`There is no network "${ssid}"`);
        const { isRightPassword } = await askHome<JoinAnswer>(phone.home, questions.join, { ssid, password });
        if (!isRightPassword) throw new Error(`The password of "${ssid}" is wrong`);
        clearTimeout(wayHome);
        if (!network.deviceAddress) usual = ssid;
        else if (!deviceAround()) usual = phone.network.wifiName ?? usual;
        enter(ssid);
        if (network.deviceAddress) watch(ssid);
      },
      async wifiBind(isBound) {
        if (!isBound) return release();
        await listen();
        const deviceAddress = deviceAround();
        away = deviceAddress ? { deviceAddress } : null;
        if (!away) return;
        clearTimeout(wayHome);
        phone.cut((address) => address !== deviceAddress);
      },
    },
    get away() {
      return away;
    },
    describe: (state) => (deviceAround() ? { ...state, ...IN_DEVICE_NETWORK } : state),
    release,
    close() {
      clearTimeout(wayHome);
      clearInterval(looking);
    },
  };
}
