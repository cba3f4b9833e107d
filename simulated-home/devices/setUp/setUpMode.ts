import type { AirDevice } from '../../../phone/homeQuestions.ts';
import type { Air } from '../../air/air.ts';
import { AccessPoint } from './accessPoint.ts';
import { BluetoothPeer } from './bluetoothPeer.ts';
import type { Belongings, Join, OwnerlessDevice } from './ownerlessDevice.ts';

/** How long a device tries a wrong password. */
const GIVING_UP = 5000;

/** A device without an owner opens a network of its own and, from the second generation on, Bluetooth. */
export class SetUpMode {
  #device: OwnerlessDevice;
  #air: Air;
  #accessPoint: AccessPoint;
  #bluetooth: BluetoothPeer | null;
  #attempt: NodeJS.Timeout | undefined;

  constructor(device: OwnerlessDevice, air: Air) {
    this.#device = device;
    this.#air = air;
    const join: Join = (belongings) => this.#join(belongings);
    this.#accessPoint = new AccessPoint(device, air, join);
    this.#bluetooth = device.hardwareRevision >= 2 ? new BluetoothPeer(device, air, join) : null;
  }

  /** Whether phones hear its network. */
  get isOpen(): boolean {
    return this.#accessPoint.isOpen;
  }

  /** How phones find it over Bluetooth. */
  get advertisement(): AirDevice | null {
    return this.#bluetooth?.advertisement ?? null;
  }

  async open(): Promise<void> {
    await this.#accessPoint.open();
    await this.#bluetooth?.open();
  }

  async close(): Promise<void> {
    clearTimeout(this.#attempt);
    this.#bluetooth?.close();
    await this.#accessPoint.close();
  }

  async #join(belongings: Belongings): Promise<boolean> {
    const isIn = this.#air.letsIn(belongings.ssid, belongings.password);
    clearTimeout(this.#attempt);
    // Who set it up over Bluetooth keeps the connection, to ask for the new address.
    this.#bluetooth?.hide();
    await this.#accessPoint.close();
    await new Promise<void>((resolve) => {
      this.#attempt = setTimeout(resolve, isIn ? this.#air.joiningTime(belongings.ssid) : GIVING_UP);
    });
    if (isIn) this.#device.adopt(belongings);
    await this.#device.plugIn();
    return isIn;
  }
}
