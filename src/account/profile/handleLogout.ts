import { authService } from '#/communication/cloud/api/authService';
import { logoutActions } from '#/communication/cloud/api/logoutActions';
import { effectsSync, homeSync } from '#/communication/cloud/sync/sharedLists';
import { useConnectionStore } from '#/communication/connections/connectionStore';
import { useDeviceStateStore } from '#/communication/connections/deviceStateStore';
import { getAccountToken } from '#/core/account/accountSlice';
import { useAppLaunchStore } from '#/core/appLaunchStore';
import { logS } from '#/core/logging/log';
import { describeFailure } from '#/core/requests/request';
import { dispatch, getState } from '#/core/store/storeAccess';
import { sleep } from '#/core/time';
import { musicSyncPublisher } from '#/effects/musicSync/MusicSyncPublisher';
import { getPushSubscriptionId } from '#/platform/push';
import { natureSoundPlayer } from '#/ui/sounds/natureSoundPlayer';

/** The longest time that a logout waits for the push service and the cloud, which may never answer. */
const LOGOUT_TIMEOUT_MS = 2000;

interface Logout {
  /** Resolves when the request to delete this phone's push token has ended, or if none was sent. Never rejects. */
  pushTokenDeletion: Promise<void>;
}

/** Logs the user out, and removes this phone from the cloud's push service. Tries to save unsaved changes first. */
export async function handleLogout({ discardsHome = false } = {}): Promise<Logout> {
  const [subscriptionId] = await Promise.all([
    withTimeout(getPushSubscriptionId()),
    discardsHome || withTimeout(Promise.all([homeSync.save(), effectsSync.save()])),
  ]);
  const token = getAccountToken(getState());
  // Not awaited, because the user is logged out whatever the cloud answers.
  const pushTokenDeletion =
    subscriptionId && token
      ? authService
          .deletePushToken(token, { subscriptionId })
          .catch((error) => logS('handleLogout', 'deletePushToken', describeFailure(error).message))
      : Promise.resolve();
  logOutLocally({ discardsHome });
  return { pushTokenDeletion };
}

/** Resolves to undefined if the promise rejects or takes too long. */
const withTimeout = <T>(answer: Promise<T>): Promise<T | undefined> =>
  Promise.race([answer.catch(() => undefined), sleep(LOGOUT_TIMEOUT_MS).then(() => undefined)]);

/**
 * Removes everything that belongs to the account from the app, without sending anything to the cloud. This is the whole
 * logout for users whose token is no longer valid, or who haven't confirmed their e-mail address.
 */
export function logOutLocally({ discardsHome = false } = {}): void {
  // This has to come first. Otherwise, open connections to devices would keep writing reports into the emptied store.
  useConnectionStore.getState().setAllConnections({});
  useAppLaunchStore.getState().setUserSettingsReadyState('cleanedAfterLogout');
  musicSyncPublisher
    .stopLiveStream()
    .catch((error) => logS('handleLogout', 'stopLiveStream', describeFailure(error).message));
  logoutActions({ discardsHome }).forEach(dispatch);
  void natureSoundPlayer.stopPlayback();
  useDeviceStateStore.getState().resetAllState();
}
