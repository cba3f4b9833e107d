import { repeatBroadcastSignal } from '#/communication/discovery/broadcastSagas';
import { dispatch } from '#/core/store/storeAccess';
import { onboardingTimeouts } from './onboardingTimeouts';

const ONBOARDING_SEND_BROADCAST_INTERVAL = 1_000;

/**
 * Sends broadcasts while the setup is waiting for the device. Older devices connect to the app when they receive one.
 */
export const sendBroadcast = (): void =>
  void dispatch(
    repeatBroadcastSignal({
      interval: ONBOARDING_SEND_BROADCAST_INTERVAL,
      repeat: Math.ceil(onboardingTimeouts.deviceWait / ONBOARDING_SEND_BROADCAST_INTERVAL),
    }),
  );
