import type { BluetoothDevice } from '../../phone/calls';
import { callPhone } from './phoneLink';

export type { BluetoothDevice };

/**
 * The phone's module that sets up new devices over Bluetooth LE. How a device gets on that was
 * handed its network, `provisioningEvents` tell.
 */
export const espIdf = {
  /** Before every scan. */
  create: (): Promise<void> => callPhone('bluetoothPrepare'),
  /** The devices whose name begins so. Fails when the phone may not or cannot search. */
  scanBleDevices: (prefix: string): Promise<BluetoothDevice[]> => callPhone('bluetoothScan', prefix),
  connectToBLEDevice: (serviceUuid: string): Promise<void> => callPhone('bluetoothConnect', serviceUuid),
  setProofOfPossession: (proof: string): Promise<void> => callPhone('bluetoothSetProof', proof),
  getProofOfPossession: (): Promise<string> => callPhone('bluetoothProof'),
  /** Asks one of the device's own endpoints, such as "pmr-id", and gives its answer. */
  sendCustomData: (endpoint: string, text: string): Promise<string> =>
    callPhone('bluetoothSend', endpoint, text),
  /** The networks that the device hears, by their plain names and just as it lists them. */
  scanNetworks: (): Promise<unknown> => callPhone('bluetoothNetworks'),
  provisionNetwork: (ssid: string, password: string): Promise<void> =>
    callPhone('bluetoothProvision', ssid, password),
  disconnectDevice: (): Promise<void> => callPhone('bluetoothDisconnect'),
};
