import { Provider } from 'react-redux';
import { beforeEach, expect, it, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { accountActions, accountSlice } from '#/core/account/accountSlice';
import { RequestFailure } from '#/core/requests/request';
import { fakeCloud } from '#/core/requests/testing/fakeCloud';
import { dispatch, getState } from '#/core/store/storeAccess';
import { createTestStore } from '#/core/store/testing/createTestStore';
import { AlertProvider } from '#/ui/alerts/AlertProvider';
import { renderInKit } from '#/ui/kitPage/renderInKit';
import { connectionTimeouts } from '../../connectionTimeouts';
import { ApiProvider, useApi } from './ApiProvider';
import type { CloudApi } from './createCloudApi';
import { noteRefusedLogin } from './refusedLogin';

vi.mock('#/core/environment', async (original) => ({
  ...(await original<typeof import('#/core/environment')>()),
  getApiEndpoint: async () => 'http://cloud',
}));
vi.mock('#/platform/http', async (original) => ({
  ...(await original<typeof import('#/platform/http')>()),
  ...(await import('#/core/requests/testing/fakeCloud')),
}));
Object.assign(connectionTimeouts, { refusedLogin: 0, refusedInBackground: 0 });

let api: CloudApi;
function ScreenWithApi() {
  api = useApi();
  return null;
}

const handleLogout = vi.fn(() => void dispatch(accountActions.logout()));

beforeEach(() => {
  fakeCloud.respond.mockImplementation(async ({ headers }) =>
    headers?.Authorization === 'Bearer valid' ? { body: { isConfirmedEmail: true } } : { status: 401 },
  );
  renderInKit(
    <Provider store={createTestStore([accountSlice])}>
      <AlertProvider>
        <ApiProvider handleLogout={handleLogout}>
          <ScreenWithApi />
        </ApiProvider>
      </AlertProvider>
    </Provider>,
  );
});

it('provides an API that sends the current user’s token', async () => {
  await logIn('valid');
  expect(await api.profileGet()).toMatchObject({ isConfirmedEmail: true });
});

it('logs the user out after they have confirmed that their token is no longer valid', async () => {
  await logIn('revoked');
  const refusal = new RequestFailure('refused', '', { status: 401, headers: {}, data: '' });
  noteRefusedLogin('revoked', refusal);
  expect(await Promise.all([api.profileGet(), api.getEffects()])).toEqual([undefined, undefined]);

  // However many requests were refused, there is only one alert. With two, this button would be ambiguous.
  const ok = page.getByRole('button', { name: 'OK', exact: true });
  await expect.element(ok).toBeVisible();
  await expect.element(page.getByText('Please login again')).toBeVisible();
  expect(handleLogout).not.toHaveBeenCalled();

  await userEvent.click(ok);
  await expect.poll(() => getState().account.accountToken).toBe('');
  expect(handleLogout).toHaveBeenCalledOnce();
});

/** Each login comes with a new API. */
async function logIn(token: string) {
  const previousApi = api;
  dispatch(accountActions.setAccountToken(token));
  await expect.poll(() => api).not.toBe(previousApi);
}
