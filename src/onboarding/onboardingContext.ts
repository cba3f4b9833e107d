import type { Connections } from '#/communication/connections/connection';
import type { ConnectionManagers } from '#/communication/managers/createConnectionManagers';
import type { Surroundings } from '#/communication/managers/surroundings';
import type { ErrorCodes } from '#/devices/errorCodes';
import type { Room } from '#/devices/roomsSlice';
import type { DeviceIdent, SeenNetwork } from './deviceAnswers';

/** What a run is given by the app around it: the operations of the connection providers, and the toasts. */
export type OnboardingServices = Pick<ConnectionManagers['cloud'], 'enableCloudConnectionOnDevice'> &
  Pick<ConnectionManagers['localRest'], 'addNewRestClient' | 'runRestConnectionDiscoveryInterval'> &
  Pick<Surroundings, 'showToast'>;

export interface OnboardingInput extends OnboardingServices {
  /** Admin: set up a virtual device in place of a real one. */
  skipAP: boolean;
  virtualDeviceIP?: string;
  /** The home network as the user had it remembered; "" for none. */
  savedSsid: string;
  savedPassword: string;
}

export interface OnboardingError {
  errorCode: ErrorCodes;
  /** For developers. */
  message: string;
}

/** All that a run has learned. */
export interface OnboardingContext extends Omit<OnboardingInput, 'savedSsid' | 'savedPassword'> {
  /** The home network that the device is to join. */
  ssid: string;
  password: string;
  room?: Room;
  /** Its fields are empty until the device has told. */
  device: DeviceIdent;
  networks: SeenNetwork[];
  /** It has its keys and the home network, and may come there even if nobody waits for it any more. */
  isOnItsWay: boolean;
  /** What the device that was found last calls itself in the air. */
  nameInAir: string;
  /** By these names, devices that could not be set up: the search takes any other one before them. */
  turnedDown: string[];
  /** The device that could not join the home network, while the run goes back to it; "" otherwise. */
  returnsTo: string;
  /** Devices of the home that answered just before the phone went into the new one's own Wi-Fi. */
  devicesInUse: string[];
  /** Hexadecimal, as the device gets them; made anew whenever the run starts over with a device. */
  aesKey: string;
  accessToken: string;
  /** All live connections, as they were told last. */
  connections: Connections;
  /** The device found over Bluetooth LE; "" on every other way. */
  bleUuid: string;
  bleSearchRetries: number;
  apcConnectRetries: number;
  tcpConnectRetries: number;
  /** What failed last, even if it is being tried again. */
  error?: OnboardingError;
}

/** Whether the device is set up over Bluetooth LE, and not over its own Wi-Fi. */
export const isBluetoothOnboarding = ({ bleUuid }: Pick<OnboardingContext, 'bleUuid'>): boolean =>
  bleUuid !== '';
