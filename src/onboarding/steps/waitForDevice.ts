import { sleep } from '#/core/time';
import { createPatience } from '../createPatience';
import { reScan } from '../deviceAtHome';
import { onboardingTimes } from '../onboardingTimes';
import { sendBroadcast } from '../sendBroadcast';
import type { Step } from './Step';

/** Ends when the device has not come in time. The run leaves it before as soon as the device answers. */
export const waitForDevice: Step = async (context, signal) => {
  const isOver = createPatience(onboardingTimes.deviceWait, () => {
    sendBroadcast();
    reScan(context);
  });
  while (!isOver()) {
    await sleep(onboardingTimes.deviceCheck);
    signal.throwIfAborted();
  }
};
