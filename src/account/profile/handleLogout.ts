import { authService } from '#/communication/cloud/api/authService';
import { leavingActions } from '#/communication/cloud/api/leavingActions';
import { effectsExchange, homeExchange } from '#/communication/cloud/sync/sharedLists';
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

/** Neither a push service nor a cloud that does not answer must keep the user in the account. */
const PATIENCE_MS = 2000;

interface Logout {
  /** Ends when the cloud has forgotten this phone, or will not. Never fails. */
  farewell: Promise<void>;
}

/** Logs the user out, and has the cloud forget this phone. What he has just changed is saved first, if it can be. */
export async function handleLogout({ isAccountGone = false } = {}): Promise<Logout> {
  const [subscriptionId] = await Promise.all([
    soon(getPushSubscriptionId()),
    isAccountGone || soon(Promise.all([homeExchange.save(), effectsExchange.save()])),
  ]);
  const token = getAccountToken(getState());
  // Users don't wait for it: they are out, whatever the cloud says.
  const farewell =
    subscriptionId && token
      ? authService
          .deletePushToken(token, { subscriptionId })
          .catch((error) => logS('handleLogout', 'deletePushToken', describeFailure(error).message))
      : Promise.resolve();
  leaveAccount({ isAccountGone });
  return { farewell };
}

/** Nothing for what fails or takes too long. */
const soon = <T>(answer: Promise<T>): Promise<T | undefined> =>
  Promise.race([answer.catch(() => undefined), sleep(PATIENCE_MS).then(() => undefined)]);

/**
 * Takes everything that belongs to the account out of the app, without a word to the cloud: it is the whole way
 * out for a user whose token has become void, or who has never got further than the mail.
 */
export function leaveAccount({ isAccountGone = false } = {}): void {
  // First of all: the links would go on to write what they hear into the emptied store.
  useConnectionStore.getState().setAllConnections({});
  useAppLaunchStore.getState().setUserSettingsReadyState('cleanedAfterLogout');
  musicSyncPublisher
    .stopLiveStream()
    .catch((error) => logS('handleLogout', 'stopLiveStream', describeFailure(error).message));
  leavingActions({ isAccountGone }).forEach(dispatch);
  void natureSoundPlayer.stopPlayback();
  useDeviceStateStore.getState().resetAllState();
}
