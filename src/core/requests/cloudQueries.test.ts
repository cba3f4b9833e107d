import { configureStore } from '@reduxjs/toolkit';
import createSagaMiddleware from 'redux-saga';
import { expect, it, vi } from 'vitest';
import { accountSagas } from '../account/accountSagas';
import { accountActions, accountSlice } from '../account/accountSlice';
import { cloudQueries } from './cloudQueries';

const sendHttp = vi.hoisted(() => vi.fn());
vi.mock('#/platform/http', () => ({ sendHttp }));
vi.mock('../environment', async (original) => ({
  ...(await original<object>()),
  getApiEndpoint: async () => 'https://cloud.home',
}));

it('requests the filter usage with the token of the current user, and caches the answer until the logout', async () => {
  const sagas = createSagaMiddleware();
  const store = configureStore({
    reducer: { account: accountSlice.reducer, [cloudQueries.reducerPath]: cloudQueries.reducer },
    middleware: (defaults) => defaults().concat(sagas, cloudQueries.middleware),
  });
  sagas.run(accountSagas, {
    profile: async () => ({ isConfirmedEmail: false }),
    updateProfile: async () => {},
    currentLanguage: () => undefined,
  });
  const ask = (forceRefetch = false) =>
    store.dispatch(cloudQueries.endpoints.getFilterUsage.initiate(undefined, { forceRefetch }));

  sendHttp.mockResolvedValueOnce({
    status: 401,
    headers: {},
    body: new TextEncoder().encode('{"secret":1}'),
  });
  const refused = await ask();
  expect([refused.data, refused.error]).toMatchObject([undefined, { status: 401 }]);

  store.dispatch(accountActions.setAccountToken('token'));
  // The target can't be displayed, and the date is invalid.
  const answer = '{"count":3,"target":{"toString":1},"maturityDate":"soon"}';
  sendHttp.mockResolvedValue({ status: 200, headers: {}, body: new TextEncoder().encode(answer) });
  expect((await ask(true)).data).toEqual({ count: 3 });
  expect((await ask()).data).toEqual({ count: 3 });

  const requests = sendHttp.mock.calls.map(([request]) => request);
  expect(requests).toHaveLength(2);
  expect(requests[0].headers).toEqual({ 'Content-Type': 'application/json' });
  expect(requests[1]).toMatchObject({
    url: 'https://cloud.home/qr-code-devices/filter-usage',
    headers: { Authorization: 'Bearer token' },
  });

  store.dispatch(accountActions.logout());
  expect(cloudQueries.endpoints.getFilterUsage.select()(store.getState()).data).toBeUndefined();
});
