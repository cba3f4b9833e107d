import {
  OnboardingProvisioningState,
  onboardingProvisioner,
} from '#/communication/setUp/onboardingProvisioner';
import { sleep } from '#/core/time';
import { createPatience } from '../createPatience';
import { reScan } from '../deviceAtHome';
import { onboardingTimes } from '../onboardingTimes';
import { sendBroadcast } from '../sendBroadcast';
import type { Step } from './Step';

/** Ends when the device has not come in time. The run leaves it before as soon as the device answers. */
export const waitForDevice: Step = async (context, signal) => {
  /** Whoever answers in the name of a device that has told that it could not join is somebody else. */
  const search = () => {
    const state = onboardingProvisioner.getOnboardingProvisioningState();
    if (state !== OnboardingProvisioningState.ERROR) reScan(context);
  };
  const isOver = createPatience(onboardingTimes.deviceWait, () => {
    sendBroadcast();
    search();
  });
  while (!isOver()) {
    await sleep(onboardingTimes.deviceCheck);
    signal.throwIfAborted();
  }
  search();
};
