import type { Credentials } from '#/communication/cloud/api/authService';
import type { CloudApi } from '#/communication/cloud/api/createCloudApi';
import { repeatBroadcastSignal } from '#/communication/discovery/broadcastSagas';
import { accountActions, loggedInSignal } from '#/core/account/accountSlice';
import { dispatch } from '#/core/store/storeAccess';

type LoginApi = Pick<CloudApi, 'profileLogin' | 'getSettingsFromCloud' | 'profileGet'>;

/**
 * Logs in and starts to load the account. The app stays on the login screen until the user's settings have been
 * fetched. Also resolves if the user has left the screen, or if the cloud has refused and the user has already been
 * notified. Rejects after any other failure.
 */
export async function logIn(
  credentials: Credentials,
  api: LoginApi,
  showPartnerSkin: () => Promise<unknown>,
  isScreenOpen: () => boolean,
): Promise<void> {
  const login = await api.profileLogin(credentials);
  if (!login) return;
  const { accountToken } = login;
  const settings = await api.getSettingsFromCloud(accountToken);
  if (!settings) return;
  const profile = await api.profileGet(accountToken);
  if (!profile || !isScreenOpen()) return;

  // This has to happen before the token is stored. Otherwise, the app would leave this screen immediately.
  dispatch(accountActions.setLoading(true));
  if (settings.configuration.isVanteriBlackSkinUser) await showPartnerSkin();
  // The user may have left the screen while the skin's picture was loading.
  if (!isScreenOpen()) return void dispatch(accountActions.setLoading(false));
  // The token must not be stored without the profile. Otherwise, the e-mail address would count as unconfirmed, even
  // after a restart.
  dispatch(accountActions.setAccountToken(accountToken));
  dispatch(accountActions.updateProfile({ accountId: profile.id, ...profile }));
  dispatch(loggedInSignal());
  // Devices at home connect as soon as they receive this broadcast.
  dispatch(repeatBroadcastSignal({ repeat: 15, interval: 1000 }));
}
