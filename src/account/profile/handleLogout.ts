import { authService } from '#/communication/cloud/api/authService';
import { leavingActions } from '#/communication/cloud/api/leavingActions';
import { useConnectionStore } from '#/communication/connections/connectionStore';
import { useDeviceStateStore } from '#/communication/connections/deviceStateStore';
import { getAccountToken } from '#/core/account/accountSlice';
import { useAppLaunchStore } from '#/core/appLaunchStore';
import { logS } from '#/core/logging/log';
import { describeFailure } from '#/core/requests/request';
import { dispatch, getState } from '#/core/store/storeAccess';
import { musicSyncPublisher } from '#/effects/musicSync/MusicSyncPublisher';
import { getPushSubscriptionId } from '#/platform/push';
import { natureSoundPlayer } from '#/ui/sounds/natureSoundPlayer';

/** A push service that does not answer must not keep the user in the account. */
const PUSH_PATIENCE_MS = 2000;

interface Logout {
  /** Ends when the cloud has forgotten this phone, or will not. Never fails. */
  farewell: Promise<void>;
}

/** Logs the user out, and has the cloud forget this phone. */
export async function handleLogout(): Promise<Logout> {
  const subscriptionId = await readPushSubscription();
  const token = getAccountToken(getState());
  // Users don't wait for it: they are out, whatever the cloud says.
  const farewell =
    subscriptionId && token
      ? authService
          .deletePushToken(token, { subscriptionId })
          .catch((error) => logS('handleLogout', 'deletePushToken', describeFailure(error).message))
      : Promise.resolve();
  leaveAccount();
  return { farewell };
}

const readPushSubscription = (): Promise<string> =>
  Promise.race([
    getPushSubscriptionId().catch(() => ''),
    new Promise<string>((resolve) => setTimeout(resolve, PUSH_PATIENCE_MS, '')),
  ]);

/**
 * Takes everything that belongs to the account out of the app, without a word to the cloud: it is the
 * whole way out for a user who has never got further than the mail.
 */
export const leaveAccount = (): void => cleanUp(false);

/** The same for one whose token has become void. His home waits for him on the phone. */
export const loseLogin = (): void => cleanUp(true);

function cleanUp(isThrownOut: boolean): void {
  // First of all: the links would go on to write what they hear into the emptied store.
  useConnectionStore.getState().setAllConnections({});
  useAppLaunchStore.getState().setUserSettingsReadyState('cleanedAfterLogout');
  musicSyncPublisher
    .stopLiveStream()
    .catch((error) => logS('handleLogout', 'stopLiveStream', describeFailure(error).message));
  leavingActions(isThrownOut).forEach(dispatch);
  void natureSoundPlayer.stopPlayback();
  useDeviceStateStore.getState().resetAllState();
}
