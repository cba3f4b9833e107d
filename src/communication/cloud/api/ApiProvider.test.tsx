import { flushSync } from 'react-dom';
import { Provider } from 'react-redux';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { accountActions, accountSlice } from '#/core/account/accountSlice';
import { RequestFailure } from '#/core/requests/request';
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
const handleLogout = vi.fn();

let store: ReturnType<typeof createTestStore>;
let api: CloudApi;

beforeEach(() => {
  handleLogout.mockClear();
  store = createTestStore([accountSlice]);
  renderInKit(
    <Provider store={store}>
      <AlertProvider>
        <ApiProvider handleLogout={handleLogout}>
          <Screen />
        </ApiProvider>
      </AlertProvider>
    </Provider>,
  );
});
afterEach(() => {
  store.dispatch(accountActions.logout()); // forgets the refused token
  useDialogs.setState({ dialogs: [] });
});

function Screen() {
  api = useApi();
  return null;
}

/** Stores the user's token, and renders the screen again, which then gets a new API. */
function logIn(token: string) {
  flushSync(() => store.dispatch(accountActions.setAccountToken(token)));
}

it('screens get an API that sends the current user’s token', async () => {
  requestProfile.mockResolvedValue({ firstName: 'Kim' });
  logIn('kims-token');

  expect(await api.profileGet()).toEqual({ firstName: 'Kim' });
  expect(requestProfile).toHaveBeenLastCalledWith('kims-token');
});

describe('a user whose token the cloud refuses', () => {
  const alert = page.getByText('Please login again');

  beforeEach(() => {
    // The app checks a refused token again before it shows the alert. Here, it does so without a pause.
    Object.assign(connectionTimeouts, { refusedLogin: 0, refusedInBackground: 0 });
    requestProfile.mockRejectedValue(refusal);
    requestEffects.mockRejectedValue(refusal);
    logIn('revoked-token');
  });

  it('sees one alert for several refused requests', async () => {
    await Promise.all([api.profileGet(), api.getEffects()]);

    await expect.element(alert).toBeVisible();
    expect(useDialogs.getState().dialogs).toHaveLength(1);
  });

  it('sees only the alert, because the screen that sent the request gets no error', async () => {
    const request = api.profileGet();

    await expect(request).resolves.toBeUndefined();
    await expect.element(alert).toBeVisible();
  });

  it('sees the alert after a refused request in the background', async () => {
    noteRefusedLogin('revoked-token', refusal); // called by the sync

    await expect.element(alert).toBeVisible();
  });

  it('is logged out after they have confirmed the alert', async () => {
    await api.profileGet();
    await expect.element(alert).toBeVisible();
    expect(handleLogout).not.toHaveBeenCalled();

    await userEvent.click(page.getByRole('button', { name: 'OK', exact: true }));

    await expect.poll(() => handleLogout.mock.calls).toHaveLength(1);
  });
});
