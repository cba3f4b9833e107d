/*
 * Follows one device through its setup, with the progress held in module variables. Status numbers
 * from the phone pass through `takeEvent`, which turns them into a state. A separate timer runs
 * `refresh`, which rescans the network until the device has a local connection and then goes back
 * to idle. The connection getter has to be set for that, because the default one finds no
 * connection and the search would go on.
 */
import { logger } from '#/core/logging/logger';
import { provisioningEvents } from '#/platform/provisioning';
import { type Connection, ConnectionStatus, ConnectionType } from '../connections/connection';
import { connectionTimeouts } from '../connectionTimeouts';
import { mdnsDiscoveryService } from '../discovery/mdnsDiscoveryService';
import { onboardingDeviceRestServerTracker } from './onboardingDeviceRestServerTracker';

export enum OnboardingProvisioningState {
  IDLE,
  RUNNING,
  SUCCESS,
  ERROR,
  /** The app doesn't wait for provisioning, for example because the device is set up over its access point. */
  SKIP,
}

const { IDLE, RUNNING, SUCCESS, ERROR, SKIP } = OnboardingProvisioningState;

/** The status numbers of the phone's provisioning module. Of the failures, only number 6 ends the provisioning. */
const outcomes: Record<number, [message: string, state: OnboardingProvisioningState]> = {
  0: ['Provisioning initialization failed.', RUNNING],
  2: ['Wi-Fi configuration failed.', RUNNING],
  3: ['Wi-Fi configuration applied successfully.', RUNNING],
  4: ['Applying configuration failed.', RUNNING],
  5: ['Device provisioning completed successfully!', SUCCESS],
  6: ['Provisioning process failed.', ERROR],
};
/**
 * Used for numbers without an entry, such as 1. It leaves RUNNING, so connections are no longer
 * held back.
 */
const UNKNOWN: (typeof outcomes)[number] = ['Unknown provisioning status.', IDLE];

const TAG = 'OnboardingProvisioner';

let deviceId = '';
let state = IDLE;
let getConnection: (localDeviceId: string) => Connection | undefined = () => undefined;
let onSuccess = () => {};
let refreshing: ReturnType<typeof setInterval> | undefined;
let unsubscribe = () => {};

function setState(next: OnboardingProvisioningState): void {
  logger.log(TAG, 'Set provisioning state:', next);
  state = next;
  // Without provisioning, the new device's server is never checked, so don't let anything wait for the check.
  if (next === SKIP) onboardingDeviceRestServerTracker.skipHealthCheck();
  if (next === RUNNING) onboardingDeviceRestServerTracker.reset();
}

function takeEvent(status: number): void {
  const [message, next] = outcomes[status] ?? UNKNOWN;
  // Runs before the state changes, so the callback still reads the old state, and any state it
  // sets itself is overwritten by SUCCESS.
  if (next === SUCCESS) onSuccess();
  logger.log(TAG, status, message, next);
  setState(next);
}

function refresh(): void {
  // Without a connection both values are undefined, which leads to another scan.
  const { status, type } = getConnection(deviceId) ?? {};
  logger.log(TAG, status, type);
  if (status === ConnectionStatus.connected && type === ConnectionType.local) {
    onboardingProvisioner.stopMdnsDiscoveryInterval();
    mdnsDiscoveryService.stopScan();
    deviceId = '';
    setState(IDLE);
  } else {
    logger.log(TAG, 'scan refreshing....');
    mdnsDiscoveryService.refreshScan();
  }
}

/** Tracks the device that is being set up until it is connected at home. */
export const onboardingProvisioner = {
  setConnectionGetter(getter: typeof getConnection): void {
    getConnection = getter;
  },

  setProvisioningSuccessCallback(callback: () => void): void {
    onSuccess = callback;
  },

  /** Further calls don't add another subscription. */
  subscribeProvisioningEvent(): void {
    unsubscribe();
    unsubscribe = provisioningEvents.listen(takeEvent);
  },

  startOnboardingDeviceMdnsDiscovery(localDeviceId: string): void {
    deviceId = localDeviceId;
    // Without this, the handle of an earlier timer would be lost, and that timer would go on
    // scanning after the search has ended.
    clearInterval(refreshing);
    refreshing = setInterval(refresh, connectionTimeouts.setUpScan);
  },

  stopMdnsDiscoveryInterval() {
    clearInterval(refreshing);
    return onboardingProvisioner;
  },

  // The success callback and the connection getter survive a reset, but the phone's reports are
  // ignored until `subscribeProvisioningEvent` is called again.
  reset(): void {
    onboardingProvisioner.stopMdnsDiscoveryInterval();
    deviceId = '';
    setState(IDLE);
    unsubscribe();
  },

  setOnboardingDeviceId(localDeviceId: string) {
    deviceId = localDeviceId;
    return onboardingProvisioner;
  },
  getOnboardingDeviceId: (): string => deviceId,
  isOnboardingDeviceDetectedByScanner: (localDeviceId: string): boolean => localDeviceId === deviceId,

  setOnboardingProvisioningState: setState,
  getOnboardingProvisioningState: (): OnboardingProvisioningState => state,
  // Also true for IDLE, ERROR and SKIP, so it doesn't tell whether the provisioning succeeded.
  isOnboardingProvisioningCompleted: (): boolean => state !== RUNNING,
};

onboardingProvisioner.subscribeProvisioningEvent();
