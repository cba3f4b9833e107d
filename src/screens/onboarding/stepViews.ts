import type { ComponentType } from 'react';
import type { OnboardingSteps } from '#/onboarding/onboardingSteps';
import { ConnectView } from './ConnectView';
import { DiscoveredView } from './DiscoveredView';
import { FactoryResetView } from './FactoryResetView';
import { FailedStepView } from './FailedStepView';
import { LengthDetectionView } from './LengthDetectionView';
import { LocationView } from './LocationView';
import { SearchingView } from './SearchingView';
import type { StepProps } from './StepProps';
import { SuccessView } from './SuccessView';
import { TimeoutView } from './TimeoutView';
import { UnsupportedDeviceView } from './UnsupportedDeviceView';
import { VirtualDeviceView } from './VirtualDeviceView';
import { WifiCredentialsView } from './WifiCredentialsView';
import * as wizard from './wizard/wizardViews';

/** Consecutive steps with the same view share one instance of it. */
export const stepViews: Record<OnboardingSteps, ComponentType<StepProps> | null> = {
  IDLE: SearchingView,
  FACTORY_RESET: FactoryResetView,
  CHECK_LOCATION_PERMISSION: SearchingView,
  LOCATION_PERMISSION: LocationView,
  VIRTUAL_DEVICE: VirtualDeviceView,
  GET_CURRENT_SSID: SearchingView,
  ERROR_WIFI_CONNECTION: FailedStepView,
  BLE_SCAN: SearchingView,
  RETRY_BLE_SCAN: SearchingView,
  CONNECT_BLE_DEVICE: SearchingView,
  SET_AND_GET_POP: SearchingView,
  GET_DEVICE_IDENT: SearchingView,
  VALIDATE_DEVICE_SUPPORT: null,
  SCAN_NETWORKS: SearchingView,
  SEND_CUSTOM_DATA: ConnectView,
  PROVISION_CREDENTIALS: ConnectView,
  CONNECT_AP: SearchingView,
  RETRY_CONNECT_AP: SearchingView,
  FORCE_WIFI_USAGE: SearchingView,
  CONNECT_TCP: SearchingView,
  RETRY_CONNECT_TCP: SearchingView,
  GET_DEVICE_INFO: SearchingView,
  SEND_DATA: ConnectView,
  CREATE_KEYS: SearchingView,
  DISPLAY_DEVICE_INFO: DiscoveredView,
  FORGET_FORMER_DEVICE: DiscoveredView,
  UNSUPPORTED_DEVICE: UnsupportedDeviceView,
  WIFI_PROMPT: WifiCredentialsView,
  SAVE_DEVICE: ConnectView,
  DISABLE_FORCE_WIFI_USAGE: ConnectView,
  CHECK_NETWORK_STATE: ConnectView,
  WIFI_RECONNECT_TIMEOUT: TimeoutView,
  START_NETWORK_LISTENERS: ConnectView,
  WAIT_FOR_DEVICE_CONNECTION: ConnectView,
  ERROR_DEVICE_CONNECTION: FailedStepView,
  FIND_DEVICE_AGAIN: SearchingView,
  LENGTH_DETECTION: LengthDetectionView,
  CREATE_CLOUD_DEVICE: ConnectView,
  FINISHED: SuccessView,
  AIR_PUVRA_WIZARD_ADDITIONAL_FUNCTIONS: wizard.AirPuvraWizardAdditionalFunctionsView,
  AIR_PUVRA_WIZARD_QR_CODE_SCAN_INFO: wizard.AirPuvraWizardQRCodeScanInfoView,
  AIR_PUVRA_WIZARD_QR_CODE_SCAN_NOW: wizard.AirPuvraWizardQRCodeScanNowView,
  AIR_PUVRA_WIZARD_FILTER_DETECTED: wizard.AirPuvraWizardFilterDetectedView,
  AIR_PUVRA_WIZARD_FILTER_COULD_NOT_DETECTED: wizard.AirPuvraWizardFilterNotDetectedView,
  AIR_PUVRA_WIZARD_DEFINE_ROOM_SIZE: wizard.AirPuvraWizardDefineRoomSizeView,
  AIR_PUVRA_WIZARD_SEPERATED_LIGHT_CONTROL: wizard.AirPuvraWizardSeperateLightControlView,
  ERROR: FailedStepView,
  RETRY: SearchingView,
};
