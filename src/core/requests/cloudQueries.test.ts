import { configureStore } from '@reduxjs/toolkit';
import createSagaMiddleware from 'redux-saga';
import { beforeEach, expect, it, vi } from 'vitest';
import { accountSagas } from '../account/accountSagas';
import { accountActions, accountSlice } from '../account/accountSlice';
import { cloudQueries } from './cloudQueries';
import { fakeCloud } from './testing/fakeCloud';

vi.mock('#/platform/http', () => import('./testing/fakeCloud'));
vi.mock('../environment', async (original) => ({
  ...(await original<object>()),
  getApiEndpoint: async () => 'https://cloud.home',
}));

let store: ReturnType<typeof createStore>;
beforeEach(() => {
  fakeCloud.reset();
  fakeCloud.respond.mockResolvedValue({ body: { count: 3 } });
  store = createStore();
  store.dispatch(accountActions.setAccountToken('my-token'));
});

it('requests the filter usage with the token of the current user', async () => {
  await getFilterUsage();
  expect(fakeCloud.requests).toMatchObject([
    { url: 'https://cloud.home/qr-code-devices/filter-usage', headers: { Authorization: 'Bearer my-token' } },
  ]);
});

it('sends no token while nobody is logged in', async () => {
  store.dispatch(accountActions.setAccountToken(''));
  await getFilterUsage();
  expect(fakeCloud.requests[0]!.headers).toEqual({ 'Content-Type': 'application/json' });
});

it('returns the status of a refused request, but not its content', async () => {
  fakeCloud.respond.mockResolvedValue({ status: 401, body: { secret: 1 } });
  const { data, error } = await getFilterUsage();
  expect(data).toBeUndefined();
  expect(error).toMatchObject({ status: 401 });
  expect(JSON.stringify(error)).not.toContain('secret');
});

it('treats invalid values as missing', async () => {
  fakeCloud.respond.mockResolvedValue({ body: { count: 3, target: { toString: 1 }, maturityDate: 'soon' } });
  expect((await getFilterUsage()).data).toEqual({ count: 3 });
});

it('requests the filter usage only once', async () => {
  await getFilterUsage();
  expect((await getFilterUsage()).data).toEqual({ count: 3 });
  expect(fakeCloud.requests).toHaveLength(1);
});

it('forgets the filter usage at a logout', async () => {
  await getFilterUsage();
  store.dispatch(accountActions.logout());
  expect(cloudQueries.endpoints.getFilterUsage.select()(store.getState()).data).toBeUndefined();
});

function createStore() {
  const sagas = createSagaMiddleware();
  const created = configureStore({
    reducer: { account: accountSlice.reducer, [cloudQueries.reducerPath]: cloudQueries.reducer },
    middleware: (defaults) => defaults().concat(sagas, cloudQueries.middleware),
  });
  sagas.run(accountSagas, {
    profile: async () => ({ isConfirmedEmail: false }),
    updateProfile: async () => {},
    currentLanguage: () => undefined,
  });
  return created;
}

function getFilterUsage() {
  return store.dispatch(cloudQueries.endpoints.getFilterUsage.initiate());
}
