import { flushSync } from 'react-dom';
import { Provider } from 'react-redux';
import { onTestFinished, vi } from 'vitest';
import { accountActions, accountSlice } from '#/core/account/accountSlice';
import { RequestFailure } from '#/core/requests/request';
import { createTestStore } from '#/core/store/testing/createTestStore';
import { useDialogs } from '#/platform/dialogs';
import { AlertProvider } from '#/ui/alerts/AlertProvider';
import { renderInKit } from '#/ui/kitPage/renderInKit';
import { connectionTimeouts } from '../../../connectionTimeouts';
import { ApiProvider, useApi } from '../ApiProvider';
import { authService } from '../authService';
import { cloudService } from '../cloudService';
import type { CloudApi } from '../createCloudApi';
import { noteRefusedLogin } from '../refusedLogin';

const refusal = new RequestFailure('Unauthorized', 'http://cloud', { status: 401, headers: {}, data: '' });

/** The API that the app gives to its screens. */
let api: CloudApi;
function Screen() {
  api = useApi();
  return null;
}

/** Opens an app with a single screen, whose user has just logged in with this token. */
export function openAppWithApi({ token }: { token: string }) {
  const requestProfile = vi.spyOn(authService, 'profile').mockReset().mockResolvedValue({ firstName: 'Kim' });
  const requestEffects = vi.spyOn(cloudService, 'getEffects').mockReset().mockResolvedValue([]);
  const handleLogout = vi.fn();
  const store = createTestStore([accountSlice]);
  renderInKit(
    <Provider store={store}>
      <AlertProvider>
        <ApiProvider handleLogout={handleLogout}>
          <Screen />
        </ApiProvider>
      </AlertProvider>
    </Provider>,
  );
  flushSync(() => store.dispatch(accountActions.setAccountToken(token)));
  onTestFinished(() => {
    store.dispatch(accountActions.logout()); // forgets the refused token
    useDialogs.setState({ dialogs: [] });
  });
  return {
    cloudRefusesToken() {
      requestProfile.mockRejectedValue(refusal);
      requestEffects.mockRejectedValue(refusal);
      // The app checks a refused token again before it shows an alert. Here, it does so without a pause.
      Object.assign(connectionTimeouts, { refusedLogin: 0, refusedInBackground: 0 });
    },
    /** Requests the user's profile through the screen's API. */
    screenRequestsProfile: () => api.profileGet(),
    screenRequestsEffects: () => api.getEffects(),
    /** The app saves a change in the background, without the screen's API. Does nothing else if the cloud refuses. */
    appSavesChange: () => noteRefusedLogin(token, refusal),

    /** Returns the tokens of all requests for the profile. */
    tokensOfProfileRequests: () => requestProfile.mock.calls.map(([sentToken]) => sentToken),
    countAlerts: () => useDialogs.getState().dialogs.length,
    countLogouts: () => handleLogout.mock.calls.length,
  };
}
