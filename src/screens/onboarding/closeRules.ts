import type { OnboardingSteps } from '#/onboarding/onboardingSteps';

/** What the close button does in a step. By default, it asks whether to cancel the setup. */
type CloseRule = 'no button' | 'next' | 'skip' | 'stop at once';

const rules: Partial<Record<OnboardingSteps, CloseRule>> = {
  // The device is already joining the home network, and can't be stopped.
  SEND_DATA: 'no button',
  SAVE_DEVICE: 'no button',
  DISABLE_FORCE_WIFI_USAGE: 'no button',
  CHECK_NETWORK_STATE: 'no button',
  START_NETWORK_LISTENERS: 'no button',
  CREATE_CLOUD_DEVICE: 'no button',
  WAIT_FOR_DEVICE_CONNECTION: 'no button',
  FINISHED: 'no button',
  // In the following steps, the device is already set up. So closing only skips the step.
  LENGTH_DETECTION: 'next',
  AIR_PUVRA_WIZARD_ADDITIONAL_FUNCTIONS: 'next',
  AIR_PUVRA_WIZARD_QR_CODE_SCAN_INFO: 'next',
  AIR_PUVRA_WIZARD_QR_CODE_SCAN_NOW: 'skip',
  AIR_PUVRA_WIZARD_FILTER_DETECTED: 'next',
  AIR_PUVRA_WIZARD_FILTER_COULD_NOT_DETECTED: 'next',
  AIR_PUVRA_WIZARD_DEFINE_ROOM_SIZE: 'next',
  AIR_PUVRA_WIZARD_SEPERATED_LIGHT_CONTROL: 'next',
  FACTORY_RESET: 'stop at once',
};

export const getCloseRule = (step: OnboardingSteps): CloseRule | undefined => rules[step];
