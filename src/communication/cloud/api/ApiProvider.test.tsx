import { flushSync } from 'react-dom';
import { Provider } from 'react-redux';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { accountActions, accountSlice } from '#/core/account/accountSlice';
import { createRefusal } from '#/core/requests/testing/createRefusal';
import { dispatch } from '#/core/store/storeAccess';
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

const requestProfile = vi.spyOn(authService, 'profile');
const requestEffects = vi.spyOn(cloudService, 'getEffects');
const handleLogout = vi.fn();
const usualTimeouts = { ...connectionTimeouts };

/** The API that the app gives to its screens. */
let api: CloudApi;
function Screen() {
  api = useApi();
  return null;
}

beforeEach(() => {
  vi.resetAllMocks();
  renderInKit(
    <Provider store={createTestStore([accountSlice])}>
      <AlertProvider>
        <ApiProvider handleLogout={handleLogout}>
          <Screen />
        </ApiProvider>
      </AlertProvider>
    </Provider>,
  );
  flushSync(() => dispatch(accountActions.setAccountToken('kims-token')));
});
afterEach(() => {
  dispatch(accountActions.logout()); // forgets the refused token
  useDialogs.setState({ dialogs: [] });
  Object.assign(connectionTimeouts, usualTimeouts);
});

it('the requests of a screen contain the token of the user who has logged in', async () => {
  requestProfile.mockResolvedValue({ firstName: 'Kim' });

  expect(await api.profileGet()).toEqual({ firstName: 'Kim' });

  expect(requestProfile.mock.calls).toEqual([['kims-token']]);
});

describe('a user whose token the cloud refuses', () => {
  const refusal = createRefusal(401);
  const alert = page.getByText('Please login again');

  beforeEach(() => {
    requestProfile.mockRejectedValue(refusal);
    requestEffects.mockRejectedValue(refusal);
    // The app checks a refused token again before it shows an alert. Here, it does so without a pause.
    Object.assign(connectionTimeouts, { refusedLogin: 0, refusedInBackground: 0 });
  });

  it('sees one alert, even if a screen has sent several requests', async () => {
    await Promise.all([api.profileGet(), api.getEffects()]);

    await expect.element(alert).toBeVisible();
    expect(useDialogs.getState().dialogs).toHaveLength(1);
  });

  it('sees the alert even if the app has only saved a change in the background', async () => {
    noteRefusedLogin('kims-token', refusal);

    await expect.element(alert).toBeVisible();
  });

  it('is logged out when they confirm the alert', async () => {
    await api.profileGet();
    await expect.element(alert).toBeVisible();
    expect(handleLogout).not.toHaveBeenCalled();

    await userEvent.click(page.getByRole('button', { name: 'OK', exact: true }));

    await expect.poll(() => handleLogout.mock.calls.length).toBe(1);
  });
});
