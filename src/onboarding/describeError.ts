import { ownEntry } from '#/core/ownEntry';
import { describeFailure } from '#/core/requests/request';
import { ErrorCodes } from '#/devices/errorCodes';
import type { OnboardingError } from './onboardingContext';
import type { OnboardingSteps } from './onboardingSteps';

const failures = {
  GET_CURRENT_SSID: ['Error fetching ssid', ErrorCodes.WIFI_CONNECTION],
  SET_AND_GET_POP: ['Get pop error', ErrorCodes.CONNECT_BLE_ERROR],
  CONNECT_AP: ['Error connecting AP', ErrorCodes.AP_CONNECTION],
  CREATE_KEYS: ['Error creating keys', ErrorCodes.CREATE_KEYS],
  FORCE_WIFI_USAGE: ['Error enforcing wifi', ErrorCodes.FORCE_WIFI],
  CONNECT_TCP: ['Error connecting TCP', ErrorCodes.CONNECT_TCP],
  GET_DEVICE_INFO: ['Error getting device info', ErrorCodes.GET_DEVICE_INFO],
  FORGET_FORMER_DEVICE: ['Error forgetting the former device', ErrorCodes.DEVICE_IN_USE],
  SCAN_NETWORKS: ['Error requesting wifi scan', ErrorCodes.REQUEST_SCAN],
  SEND_DATA: ['Error sending configure data', ErrorCodes.SEND_DATA],
  DISABLE_FORCE_WIFI_USAGE: ['Error stopping enforce wifi', ErrorCodes.STOP_FORCE_WIFI],
  WAIT_FOR_DEVICE_CONNECTION: ['Error connecting to device after onboarding', ErrorCodes.WAIT_FOR_DEVICE],
} satisfies Partial<Record<OnboardingSteps, [about: string, errorCode: ErrorCodes]>>;

export type FailingStep = keyof typeof failures;

/** The platform's error messages for a phone that can't join the device's Wi-Fi. */
const reasons: Record<string, ErrorCodes> = {
  locationPermissionDenied: ErrorCodes.AP_LOCATION_PERMISSION,
  locationPermissionRestricted: ErrorCodes.AP_LOCATION_PERMISSION,
  locationPermissionMissing: ErrorCodes.AP_LOCATION_PERMISSION,
  locationServicesOff: ErrorCodes.AP_LOCATION_SERVICE,
  'Location service is turned off': ErrorCodes.AP_LOCATION_SERVICE,
  'Error while configuring WiFi': ErrorCodes.WIFI_CONFIGURATION,
};

export function describeError(step: FailingStep, failure: unknown): OnboardingError {
  const { message } = describeFailure(failure);
  const [about, errorCode] = failures[step];
  return {
    errorCode: (step === 'CONNECT_AP' && ownEntry(reasons, message)) || errorCode,
    message: `${about}: ${message}`,
  };
}
