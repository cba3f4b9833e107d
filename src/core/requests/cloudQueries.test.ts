import { beforeEach, describe, expect, it, vi } from 'vitest';
import { accountSagas } from '../account/accountSagas';
import { accountActions, accountSlice } from '../account/accountSlice';
import { createTestStore } from '../store/testing/createTestStore';
import { cloudQueries } from './cloudQueries';
import { fakeCloud } from './testing/fakeCloud';

vi.mock('#/platform/http', () => import('./testing/fakeCloud'));
vi.mock('../environment', async (original) => ({
  ...(await original<object>()),
  getApiEndpoint: async () => 'https://cloud.home',
}));

/** The number of air filters that a user has replaced. After some, there is a reward. */
describe('the filter usage', () => {
  const { reducerPath: name, reducer, middleware } = cloudQueries;
  const createStore = () => createTestStore([accountSlice, { name, reducer, middleware }]);
  let store: ReturnType<typeof createStore>;
  beforeEach(() => {
    fakeCloud.reset();
    fakeCloud.respond.mockResolvedValue({ body: { count: 3 } });
    store = createStore();
    store.dispatch(accountActions.setAccountToken('my-token'));
  });

  it('is requested with the token of the current user', async () => {
    await getFilterUsage();
    expect(fakeCloud.requests).toMatchObject([
      {
        url: 'https://cloud.home/qr-code-devices/filter-usage',
        headers: { Authorization: 'Bearer my-token' },
      },
    ]);
  });

  it('is requested without a token while nobody is logged in', async () => {
    store.dispatch(accountActions.setAccountToken(''));
    await getFilterUsage();
    expect(fakeCloud.requests[0]!.headers).toEqual({ 'Content-Type': 'application/json' });
  });

  it('is requested only once, even if several screens need it', async () => {
    await getFilterUsage();
    expect((await getFilterUsage()).data).toEqual({ count: 3 });
    expect(fakeCloud.requests).toHaveLength(1);
  });

  it('is forgotten at a logout', async () => {
    // The account sagas clear the cache.
    store.runSaga(accountSagas, {
      profile: async () => ({ isConfirmedEmail: false }),
      updateProfile: async () => {},
      currentLanguage: () => undefined,
    });
    await getFilterUsage();
    expect(readCache()).toEqual({ count: 3 });

    store.dispatch(accountActions.logout());

    expect(readCache()).toBeUndefined();
  });

  it('lacks the values that are invalid', async () => {
    fakeCloud.respond.mockResolvedValue({ body: { count: 3, target: 'ten', maturityDate: 'soon' } });
    expect((await getFilterUsage()).data).toEqual({ count: 3 });
  });

  it('has the status of a refused request, but not its content', async () => {
    fakeCloud.respond.mockResolvedValue({ status: 401, body: { secret: 1 } });
    const { data, error } = await getFilterUsage();
    expect(data).toBeUndefined();
    expect(error).toMatchObject({ status: 401 });
    expect(JSON.stringify(error)).not.toContain('secret');
  });

  function getFilterUsage() {
    return store.dispatch(cloudQueries.endpoints.getFilterUsage.initiate());
  }

  function readCache() {
    return cloudQueries.endpoints.getFilterUsage.select()(store.getState()).data;
  }
});
