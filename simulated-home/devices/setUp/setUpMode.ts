import type { NearbyDevice } from '../../../phone/homeRequests.ts';
import type { WifiNetworks } from '../../wireless/wifiNetworks.ts';
import { AccessPoint } from './accessPoint.ts';
import { BluetoothPeer } from './bluetoothPeer.ts';
import type { Join, OwnerlessDevice, ProvisioningData } from './ownerlessDevice.ts';

/** How long a device tries to join a network with a wrong password. */
const JOIN_TIMEOUT_MS = 5000;

/**
 * Lets phones set up a device that has no owner. The device opens its own Wi-Fi network and, from the second generation
 * on, also advertises itself over Bluetooth.
 */
export class SetUpMode {
  #device: OwnerlessDevice;
  #wifiNetworks: WifiNetworks;
  #accessPoint: AccessPoint;
  #bluetooth: BluetoothPeer | null;
  #attempt: NodeJS.Timeout | undefined;

  constructor(device: OwnerlessDevice, wifiNetworks: WifiNetworks) {
    this.#device = device;
    this.#wifiNetworks = wifiNetworks;
    const join: Join = (data) => this.#join(data);
    this.#accessPoint = new AccessPoint(device, wifiNetworks, join);
    this.#bluetooth = device.hardwareRevision >= 2 ? new BluetoothPeer(device, wifiNetworks, join) : null;
  }

  /** Whether the device's own Wi-Fi network is switched on. */
  get isOpen(): boolean {
    return this.#accessPoint.isOpen;
  }

  get advertisement(): NearbyDevice | null {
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

  async #join(data: ProvisioningData): Promise<boolean> {
    const isAccepted = this.#wifiNetworks.acceptsPassword(data.ssid, data.password);
    clearTimeout(this.#attempt);
    // Only stops advertising. The phone stays connected, because it still has to request the device's new IP address.
    this.#bluetooth?.stopAdvertising();
    await this.#accessPoint.close();
    await new Promise<void>((resolve) => {
      this.#attempt = setTimeout(
        resolve,
        isAccepted ? this.#wifiNetworks.joiningTime(data.ssid) : JOIN_TIMEOUT_MS,
      );
    });
    if (isAccepted) this.#device.adopt(data);
    await this.#device.plugIn();
    return isAccepted;
  }
}
