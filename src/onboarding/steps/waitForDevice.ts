import {
  OnboardingProvisioningState,
  onboardingProvisioner,
} from '#/communication/setUp/onboardingProvisioner';
import { sleep } from '#/core/time';
import { createTimeout } from '../createTimeout';
import { reScan } from '../deviceAtHome';
import { onboardingTimeouts } from '../onboardingTimeouts';
import { sendBroadcast } from '../sendBroadcast';
import type { Step } from './Step';

/**
 * Waits for the device to connect, and resolves when the time is up. If the device connects before that, the setup
 * moves on and aborts this step.
 */
export const waitForDevice: Step = async (context, signal) => {
  /**
   * Searches for the device, unless it has reported that it couldn't join the Wi-Fi. In that case, anything that
   * answers in its name must be another device.
   */
  const search = () => {
    const state = onboardingProvisioner.getOnboardingProvisioningState();
    if (state !== OnboardingProvisioningState.ERROR) reScan(context);
  };
  const isOver = createTimeout(onboardingTimeouts.deviceWait, () => {
    sendBroadcast();
    search();
  });
  while (!isOver()) {
    await sleep(onboardingTimeouts.deviceCheck);
    signal.throwIfAborted();
  }
  search();
};
