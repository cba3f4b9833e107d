import type { BluetoothDevice } from '../../phone/calls';
import { callPhone } from './phoneLink';

export type { BluetoothDevice };

/**
 * The phone's Bluetooth LE module for setting up new devices. `provisioningEvents` reports the progress after a device
 * has received the home network's credentials.
 */
export const espIdf = {
  /** Call this before every scan. */
  create: (): Promise<void> => callPhone('bluetoothPrepare'),
  /** Returns the devices whose name starts with `prefix`. Throws if the phone can't scan or isn't allowed to. */
  scanBleDevices: (prefix: string): Promise<BluetoothDevice[]> => callPhone('bluetoothScan', prefix),
  connectToBLEDevice: (serviceUuid: string): Promise<void> => callPhone('bluetoothConnect', serviceUuid),
  setProofOfPossession: (proof: string): Promise<void> => callPhone('bluetoothSetProof', proof),
  getProofOfPossession: (): Promise<string> => callPhone('bluetoothProof'),
  /** Sends a request to one of the device's own endpoints, such as "pmr-id", and returns the answer. */
  sendCustomData: (endpoint: string, text: string): Promise<string> =>
    callPhone('bluetoothSend', endpoint, text),
  /** Returns the device's own list of Wi-Fi networks in its range, unvalidated. Network names are plain text. */
  scanNetworks: (): Promise<unknown> => callPhone('bluetoothNetworks'),
  provisionNetwork: (ssid: string, password: string): Promise<void> =>
    callPhone('bluetoothProvision', ssid, password),
  disconnectDevice: (): Promise<void> => callPhone('bluetoothDisconnect'),
};
