import type { Credentials } from '#/communication/cloud/api/authService';
import type { CloudApi } from '#/communication/cloud/api/createCloudApi';
import { repeatBroadcastSignal } from '#/communication/discovery/broadcastSagas';
import { accountActions, loggedInSignal } from '#/core/account/accountSlice';
import { dispatch } from '#/core/store/storeAccess';

type LoginApi = Pick<CloudApi, 'profileLogin' | 'getSettingsFromCloud' | 'profileGet'>;

/**
 * Logs in and sets off what follows every login. Until the first fetch of the user's settings has
 * ended, the account counts as loading, and the app stays on the login screen. Ends without a word
 * when the cloud refused and the user has been told; fails for every other reason.
 */
export async function logIn(
  credentials: Credentials,
  api: LoginApi,
  showPartnerSkin: () => Promise<void>,
): Promise<void> {
  const login = await api.profileLogin(credentials);
  if (!login) return;
  const { accountToken } = login;
  const settings = await api.getSettingsFromCloud(accountToken);
  if (!settings) return;
  if (settings.configuration.isVanteriBlackSkinUser) await showPartnerSkin();

  // Before the token: with a token alone the app would leave this screen at once.
  dispatch(accountActions.setLoading(true));
  dispatch(accountActions.setAccountToken(accountToken));
  const profile = await api.profileGet(accountToken).catch((error) => {
    abandon();
    throw error;
  });
  if (!profile) return abandon();
  dispatch(accountActions.updateProfile({ accountId: profile.id, ...profile }));
  dispatch(loggedInSignal());
  // Devices at home connect as soon as they hear that the app is there.
  dispatch(repeatBroadcastSignal({ repeat: 15, interval: 1000 }));
}

/** A login without a profile would pass for one whose e-mail address is not confirmed. */
function abandon(): void {
  dispatch(accountActions.setAccountToken(''));
  dispatch(accountActions.setLoading(false));
}
