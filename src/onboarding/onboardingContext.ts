import type { Connections } from '#/communication/connections/connection';
import type { ConnectionManagers } from '#/communication/managers/createConnectionManagers';
import type { ErrorCodes } from '#/devices/errorCodes';
import type { Room } from '#/devices/roomsSlice';
import type { OnboardingSteps } from './onboardingSteps';

/** What a run needs of the connection providers. */
export type OnboardingServices = Pick<ConnectionManagers['cloud'], 'enableCloudConnectionOnDevice'> &
  Pick<ConnectionManagers['localRest'], 'addNewRestClient' | 'runRestConnectionDiscoveryInterval'>;

export interface OnboardingInput extends OnboardingServices {
  /** Admin: set up a virtual device in place of a real one. */
  skipAP: boolean;
  virtualDeviceIP?: string;
  /** The home network as the user had it remembered; "" for none. */
  savedSsid: string;
  savedPassword: string;
}

/** How the new device describes itself. */
export interface DeviceIdent {
  unit_id: string;
  product_id: string;
  fw_version: string;
  fw_build: string;
  hw_version: string;
  manufacturer_id: string;
}

/** A network that the new device hears: over its own Wi-Fi the name is hexadecimal, over Bluetooth LE plain. */
export interface SeenNetwork {
  ssid: string;
  /** The higher, the stronger. */
  rssi: number;
}

export interface OnboardingError {
  errorCode: ErrorCodes;
  /** Where a retry goes on, if the way to the device still stands. */
  nextTarget: OnboardingSteps;
  message?: string;
}

/** All that a run has learned. */
export interface OnboardingContext extends Omit<OnboardingInput, 'savedSsid' | 'savedPassword'> {
  /** The home network that the device is to join. */
  ssid: string;
  password: string;
  room?: Room;
  /** Its fields are empty until the device has told. */
  device: DeviceIdent;
  deviceName?: string;
  networks: SeenNetwork[];
  aesKey?: string;
  accessToken?: string;
  connections?: Connections;
  /** The device found over Bluetooth LE; "" on every other way. */
  bleUuid: string;
  bleSearchRetries: number;
  apcConnectRetries: number;
  tcpConnectRetries: number;
  error?: OnboardingError;
  /** What failed last, as text for developers. */
  currentError: string;
}

/** Whether the device is set up over Bluetooth LE, and not over its own Wi-Fi. */
export const isBluetoothOnboarding = ({ bleUuid }: Pick<OnboardingContext, 'bleUuid'>): boolean =>
  bleUuid !== '';
