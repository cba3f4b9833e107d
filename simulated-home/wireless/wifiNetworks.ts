import { HOME_WIFI } from '../householdRecords.ts';

export interface Network {
  ssid: string;
  password: string;
  /** The signal strength in dBm: higher is stronger. */
  level: number;
  /** Whether the network hides its name. Users then have to type the name in to join. */
  isHidden?: boolean;
  /** How long a new device takes to join the network, in milliseconds. */
  joining?: number;
}

const DEFAULT_JOINING_MS = 1000;

/** The password of the home's Wi-Fi. It is no secret: `npm start` prints it. */
export const HOME_PASSWORD = 'warm-welcome';

/** The Wi-Fi networks in range of the home, without those that new devices open themselves. */
export class WifiNetworks {
  #networks: Network[] = [{ ssid: HOME_WIFI, password: HOME_PASSWORD, level: -48 }];

  get networks(): readonly Network[] {
    return this.#networks;
  }

  /** Returns the networks as devices list them: hidden networks have no name. */
  listForDevice(encodeSsid = (ssid: string) => ssid): { ssid?: string; rssi: number }[] {
    return this.#networks.map(({ ssid, level, isHidden }) => ({
      ...(!isHidden && { ssid: encodeSsid(ssid) }),
      rssi: level,
    }));
  }

  /** Adds a network, or replaces the one with the same name. The change is lost when the simulated home stops. */
  add(network: Network): void {
    this.#networks = [...this.#networks.filter(({ ssid }) => ssid !== network.ssid), network];
  }

  acceptsPassword(ssid: string, password: string): boolean {
    return this.#find(ssid)?.password === password;
  }

  joiningTime(ssid: string): number {
    return this.#find(ssid)?.joining ?? DEFAULT_JOINING_MS;
  }

  #find(ssid: string): Network | undefined {
    return this.#networks.find((network) => network.ssid === ssid);
  }
}
