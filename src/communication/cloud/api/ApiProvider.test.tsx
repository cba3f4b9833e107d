import { createRoot } from 'react-dom/client';
import { Provider } from 'react-redux';
import { expect, it, vi } from 'vitest';
import { accountActions, accountSlice } from '#/core/account/accountSlice';
import { RequestFailure } from '#/core/requests/request';
import { createTestStore } from '#/core/store/testing/createTestStore';
import type { HttpRequest } from '#/platform/http';
import { PhoneScreen } from '#/platform/PhoneScreen';
import { AlertProvider } from '#/ui/alerts/AlertProvider';
import { connectionTimeouts } from '../../connectionTimeouts';
import { ApiProvider, useApi } from './ApiProvider';
import type { CloudApi } from './createCloudApi';
import { noteRefusedLogin } from './refusedLogin';

vi.mock('#/core/environment', async (original) => ({
  ...(await original<typeof import('#/core/environment')>()),
  getApiEndpoint: async () => 'http://cloud',
}));
Object.assign(connectionTimeouts, { refusedLogin: 0, refusedInBackground: 0 });
/** Simulates a cloud that accepts only one token. */
vi.mock('#/platform/http', async (original) => ({
  ...(await original<typeof import('#/platform/http')>()),
  sendHttp: async ({ headers }: HttpRequest) => ({
    status: headers?.Authorization === 'Bearer good' ? 200 : 401,
    headers: {},
    body: new TextEncoder().encode('{"isConfirmedEmail":true}'),
  }),
}));

let api: CloudApi;
function Screen() {
  api = useApi();
  return null;
}

it('provides the API for the current user, and logs out after the alert about a refused token', async () => {
  const store = createTestStore([accountSlice]);
  const handleLogout = vi.fn(() => void store.dispatch(accountActions.logout()));
  const place = document.body.appendChild(document.createElement('div'));
  const root = createRoot(place);
  root.render(
    <PhoneScreen>
      <Provider store={store}>
        <AlertProvider>
          <ApiProvider handleLogout={handleLogout}>
            <Screen />
          </ApiProvider>
        </AlertProvider>
      </Provider>
    </PhoneScreen>,
  );
  await vi.waitFor(() => expect(api).toBeDefined());

  const beforeLogin = api;
  store.dispatch(accountActions.setAccountToken('good'));
  await vi.waitFor(() => expect(api).not.toBe(beforeLogin));
  expect(await api.profileGet()).toMatchObject({ isConfirmedEmail: true });

  const beforeRevocation = api;
  store.dispatch(accountActions.setAccountToken('revoked'));
  await vi.waitFor(() => expect(api).not.toBe(beforeRevocation));
  noteRefusedLogin('revoked', new RequestFailure('refused', '', { status: 401, headers: {}, data: '' }));
  expect(await Promise.all([api.profileGet(), api.getEffects()])).toEqual([undefined, undefined]);
  const button = await vi.waitFor(() => {
    const buttons = [...document.querySelectorAll<HTMLElement>('[role=button], button')];
    const ok = buttons.filter(({ textContent }) => textContent === 'OK');
    expect(ok).toHaveLength(1);
    return ok[0]!;
  });
  expect(document.body.textContent).toContain('Please login again');
  expect(handleLogout).not.toHaveBeenCalled();
  button.click();
  await vi.waitFor(() => expect(handleLogout).toHaveBeenCalledOnce());
  expect(store.getState().account.accountToken).toBe('');
  root.unmount();
});
