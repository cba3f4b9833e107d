import { repeatBroadcastSignal } from '#/communication/discovery/broadcastSagas';
import { dispatch } from '#/core/store/storeAccess';

export const ONBOARDING_SEND_BROADCAST_INTERVAL = 1_000;
export const ONBOARDING_SEND_BROADCAST_REPEAT = 45;

/** A new device has as long to come as it is called. */
export const DEVICE_WAIT_MS = ONBOARDING_SEND_BROADCAST_INTERVAL * ONBOARDING_SEND_BROADCAST_REPEAT;

/** Calls the new device, should it be one that connects to the app. */
export const sendBroadcast = (): void =>
  void dispatch(
    repeatBroadcastSignal({
      interval: ONBOARDING_SEND_BROADCAST_INTERVAL,
      repeat: ONBOARDING_SEND_BROADCAST_REPEAT,
    }),
  );
