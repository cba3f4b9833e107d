import { repeatBroadcastSignal } from '#/communication/discovery/broadcastSagas';
import { dispatch } from '#/core/store/storeAccess';
import { onboardingTimes } from './onboardingTimes';

const ONBOARDING_SEND_BROADCAST_INTERVAL = 1_000;

/** Calls the new device, should it be one that connects to the app, for as long as the run waits for it. */
export const sendBroadcast = (): void =>
  void dispatch(
    repeatBroadcastSignal({
      interval: ONBOARDING_SEND_BROADCAST_INTERVAL,
      repeat: Math.ceil(onboardingTimes.deviceWait / ONBOARDING_SEND_BROADCAST_INTERVAL),
    }),
  );
