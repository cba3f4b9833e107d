import type { Connections } from '#/communication/connections/connection';
import type { ConnectionManagers } from '#/communication/managers/createConnectionManagers';
import type { ManagerDependencies } from '#/communication/managers/managerDependencies';
import type { ErrorCodes } from '#/devices/errorCodes';
import type { Room } from '#/devices/roomsSlice';
import type { DeviceIdent, SeenNetwork } from './deviceAnswers';

export type OnboardingServices = Pick<ConnectionManagers['cloud'], 'enableCloudConnectionOnDevice'> &
  Pick<ConnectionManagers['localRest'], 'addNewRestClient' | 'runRestConnectionDiscoveryInterval'> &
  Pick<ManagerDependencies, 'showToast'>;

export interface OnboardingInput extends OnboardingServices {
  /** Whether to set up a virtual device instead of a real one. Only for admins. */
  skipAP: boolean;
  virtualDeviceIP?: string;
  /** The home network that the user has saved before, or "". */
  savedSsid: string;
  savedPassword: string;
}

export interface OnboardingError {
  errorCode: ErrorCodes;
  /** A technical description, for developers. */
  message: string;
}

/** Everything that a setup has found out so far. */
export interface OnboardingContext extends Omit<OnboardingInput, 'savedSsid' | 'savedPassword'> {
  /** The home network that the device has to join. */
  ssid: string;
  password: string;
  room?: Room;
  /** The fields are empty until the device has reported them. */
  device: DeviceIdent;
  networks: SeenNetwork[];
  /**
   * Whether the device may have received the home network's credentials. If so, it may still join the network after the
   * setup has given up.
   */
  isProvisioned: boolean;
  /** The Bluetooth or Wi-Fi name of the device that was found last. */
  advertisedName: string;
  /** The advertised names of devices that couldn't be set up. The search prefers any other device. */
  rejectedNames: string[];
  /** The id of the device that is being set up again because it couldn't join the home network, or "". */
  retriedDeviceId: string;
  /**
   * The ids of the home's devices that responded just before the phone joined the new device's Wi-Fi. The setup fails
   * if the new device has one of these ids, because that device is already in use.
   */
  devicesInUse: string[];
  /** The keys in hexadecimal, as the device gets them. Each attempt to set up a device creates new keys. */
  aesKey: string;
  accessToken: string;
  /** All connections, as they were last reported. */
  connections: Connections;
  /** The Bluetooth id of the device, or "" if the setup doesn't use Bluetooth LE. */
  bleUuid: string;
  bleSearchRetries: number;
  apcConnectRetries: number;
  tcpConnectRetries: number;
  /** The last failure, even if the step is being retried. */
  error?: OnboardingError;
}

export const isBluetoothOnboarding = ({ bleUuid }: Pick<OnboardingContext, 'bleUuid'>): boolean =>
  bleUuid !== '';
