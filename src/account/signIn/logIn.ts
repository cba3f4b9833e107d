import type { Credentials } from '#/communication/cloud/api/authService';
import type { CloudApi } from '#/communication/cloud/api/createCloudApi';
import { repeatBroadcastSignal } from '#/communication/discovery/broadcastSagas';
import { accountActions, loggedInSignal } from '#/core/account/accountSlice';
import { dispatch } from '#/core/store/storeAccess';

type LoginApi = Pick<CloudApi, 'profileLogin' | 'getSettingsFromCloud' | 'profileGet'>;

/**
 * Logs in and sets off what follows every login. Until the first fetch of the user's settings has
 * ended, the account counts as loading, and the app stays on the login screen. Ends without a word
 * when the cloud refused and the user has been told, or when nobody wants the login any more; fails
 * for every other reason.
 */
export async function logIn(
  credentials: Credentials,
  api: LoginApi,
  showPartnerSkin: () => Promise<unknown>,
  isWanted: () => boolean,
): Promise<void> {
  const login = await api.profileLogin(credentials);
  if (!login) return;
  const { accountToken } = login;
  const settings = await api.getSettingsFromCloud(accountToken);
  if (!settings) return;
  const profile = await api.profileGet(accountToken);
  if (!profile || !isWanted()) return;

  // Before the token: with a token alone the app would leave this screen at once.
  dispatch(accountActions.setLoading(true));
  if (settings.configuration.isVanteriBlackSkinUser) await showPartnerSkin();
  // Its picture may have taken a while.
  if (!isWanted()) return void dispatch(accountActions.setLoading(false));
  // Never without the profile: the app would ask, after a restart too, to confirm the e-mail address.
  dispatch(accountActions.setAccountToken(accountToken));
  dispatch(accountActions.updateProfile({ accountId: profile.id, ...profile }));
  dispatch(loggedInSignal());
  // Devices at home connect as soon as they hear that the app is there.
  dispatch(repeatBroadcastSignal({ repeat: 15, interval: 1000 }));
}
