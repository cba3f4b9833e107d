import { Provider } from 'react-redux';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { accountActions, accountSlice } from '#/core/account/accountSlice';
import { RequestFailure } from '#/core/requests/request';
import { dispatch, getState } from '#/core/store/storeAccess';
import { createTestStore } from '#/core/store/testing/createTestStore';
import { useDialogs } from '#/platform/dialogs';
import { AlertProvider } from '#/ui/alerts/AlertProvider';
import { renderInKit } from '#/ui/kitPage/renderInKit';
import { connectionTimeouts } from '../../connectionTimeouts';
import { ApiProvider, useApi } from './ApiProvider';
import { authService } from './authService';
import { cloudService } from './cloudService';
import type { CloudApi } from './createCloudApi';
import { noteRefusedLogin } from './refusedLogin';

const refusal = new RequestFailure('Unauthorized', 'http://cloud', { status: 401, headers: {}, data: '' });
const requestProfile = vi.spyOn(authService, 'profile');
const requestEffects = vi.spyOn(cloudService, 'getEffects');
/** Stands in for the app's logout, which `ApiProvider` only has to call. */
const handleLogout = vi.fn(() => void dispatch(accountActions.logout()));

/** The API that the screen received when it was last drawn. */
let api: CloudApi;
function Screen() {
  api = useApi();
  return null;
}

beforeEach(() => {
  handleLogout.mockClear();
  renderInKit(
    <Provider store={createTestStore([accountSlice])}>
      <AlertProvider>
        <ApiProvider handleLogout={handleLogout}>
          <Screen />
        </ApiProvider>
      </AlertProvider>
    </Provider>,
  );
});
afterEach(() => {
  dispatch(accountActions.logout()); // forgets the refused token
  useDialogs.setState({ dialogs: [] });
});

/** Logs in, and waits until the screen has the new user's API. */
async function logIn(token: string): Promise<void> {
  const previousApi = api;
  dispatch(accountActions.setAccountToken(token));
  await expect.poll(() => api).not.toBe(previousApi); // each new token comes with a new API
}

it('screens get an API that sends the current user’s token', async () => {
  requestProfile.mockResolvedValue({ firstName: 'Kim' });
  await logIn('kims-token');

  expect(await api.profileGet()).toEqual({ firstName: 'Kim' });
  expect(requestProfile).toHaveBeenLastCalledWith('kims-token');
});

// The cloud may refuse valid tokens during its updates. So the app checks a refused token again before it shows the alert.
// `errorPolicy.test.ts` covers tokens that pass this check.
describe('a user whose token the cloud no longer accepts', () => {
  const alert = page.getByText('Please login again');
  const openDialogs = () => useDialogs.getState().dialogs;

  beforeEach(async () => {
    // No pause before the app checks the refused token again, which it does by requesting the profile.
    Object.assign(connectionTimeouts, { refusedLogin: 0, refusedInBackground: 0 });
    requestProfile.mockRejectedValue(refusal);
    requestEffects.mockRejectedValue(refusal);
    await logIn('revoked-token');
  });

  it('sees one alert, however many requests were refused', async () => {
    await Promise.all([api.profileGet(), api.getEffects()]);

    await expect.element(alert).toBeVisible();
    expect(openDialogs()).toHaveLength(1);
  });

  it('gets no other error from a refused request, because the alert reports it', async () => {
    await expect(api.profileGet()).resolves.toBeUndefined();

    await expect.element(alert).toBeVisible();
  });

  it('sees the alert even if only a request in the background was refused', async () => {
    noteRefusedLogin('revoked-token', refusal); // called by the sync, which runs in the background

    await expect.element(alert).toBeVisible();
  });

  it('is logged out after they have confirmed the alert', async () => {
    await api.profileGet();
    await expect.element(alert).toBeVisible();
    expect(handleLogout).not.toHaveBeenCalled();

    await userEvent.click(page.getByRole('button', { name: 'OK', exact: true }));

    await expect.poll(() => getState().account.accountToken).toBe('');
    expect(handleLogout).toHaveBeenCalledOnce();
  });
});
