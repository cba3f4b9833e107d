import { HOME_WIFI } from '../householdRecords.ts';

/** A Wi-Fi network that phones and devices can join. */
export interface Network {
  ssid: string;
  password: string;
  /** dBm; the higher, the stronger. */
  level: number;
  /** Who wants to join has to know its name. */
  isHidden?: boolean;
  /** Milliseconds from a device's password to its place in the network. */
  joining?: number;
}

const JOINING = 1000;

/** Everybody may know it: `npm start` prints it. */
export const HOME_PASSWORD = 'warm-welcome';

/** The Wi-Fi networks around the home. Those that new devices open themselves are not among them. */
export class Air {
  #networks: Network[] = [{ ssid: HOME_WIFI, password: HOME_PASSWORD, level: -48 }];

  get networks(): readonly Network[] {
    return this.#networks;
  }

  /** As a device lists them: one that hides its name has none there. */
  listForDevice(write = (ssid: string) => ssid): { ssid?: string; rssi: number }[] {
    return this.#networks.map(({ ssid, level, isHidden }) => ({
      ...(!isHidden && { ssid: write(ssid) }),
      rssi: level,
    }));
  }

  /** One more network, until the home ends; a known name gets the new values. */
  add(network: Network): void {
    this.#networks = [...this.#networks.filter(({ ssid }) => ssid !== network.ssid), network];
  }

  letsIn(ssid: string, password: string): boolean {
    return this.#find(ssid)?.password === password;
  }

  joiningTime(ssid: string): number {
    return this.#find(ssid)?.joining ?? JOINING;
  }

  #find(ssid: string): Network | undefined {
    return this.#networks.find((network) => network.ssid === ssid);
  }
}
