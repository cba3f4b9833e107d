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
// The app checks a refused token a second time before it shows the alert. No test needs the usual pause before that.
Object.assign(connectionTimeouts, { refusedLogin: 0, refusedInBackground: 0 });

/** The API that the screen has received last. */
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

describe('a user whose token the cloud no longer accepts', () => {
  const alert = page.getByText('Please login again');
  const openDialogs = () => useDialogs.getState().dialogs;

  beforeEach(async () => {
    requestProfile.mockRejectedValue(refusal);
    requestEffects.mockRejectedValue(refusal);
    await logIn('revoked-token');
  });

  it('sees one alert, however many requests were refused', async () => {
    // These don't reject, because the alert already reports the refusal.
    await Promise.all([api.profileGet(), api.getEffects()]);

    await expect.element(alert).toBeVisible();
    expect(openDialogs()).toHaveLength(1);
  });

  it('sees the alert even if only a request in the background was refused', async () => {
    noteRefusedLogin('revoked-token', refusal); // as a request in the background does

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
