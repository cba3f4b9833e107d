import { beforeEach, expect, it, vi } from 'vitest';
import { authService } from '#/communication/cloud/api/authService';
import { accountActions, accountSlice } from '#/core/account/accountSlice';
import { environmentChanged } from '#/core/environment';
import { createTestStore } from '#/core/store/testing/createTestStore';
import { createDeferred } from '#/core/testing/createDeferred';
import { changeEnvironment } from './changeEnvironment';

vi.mock('#/platform/push', () => ({ getPushSubscriptionId: async () => 'phone' }));
const setItem = vi.hoisted(() => vi.fn(async () => {}));
vi.mock('#/core/appStorage', () => ({ appAsyncStorage: { getItem: async () => null, setItem } }));

const openStore = () => createTestStore([accountSlice]);
let store: ReturnType<typeof openStore>;
/** The old cloud's response to the removal of this phone from its push service, the last request of a logout. */
let lastResponse: ReturnType<typeof createDeferred<void>>;
/** The key under which the phone stores the chosen cloud. */
const ENVIRONMENT_KEY = 'tovra-env';

const getToken = () => store.getState().account.accountToken;

beforeEach(() => {
  setItem.mockClear();
  store = openStore();
  store.dispatch(accountActions.setAccountToken('token'));
  lastResponse = createDeferred();
  vi.spyOn(authService, 'deletePushToken').mockReturnValue(lastResponse.promise);
});

it('the app switches to another cloud only after the logout has ended in the old one', async () => {
  const onEnvironmentChange = vi.fn();
  environmentChanged.listen(onEnvironmentChange);

  const changed = changeEnvironment('test');
  await vi.waitFor(() => expect(getToken()).toBe(''));
  expect(setItem).not.toHaveBeenCalledWith(ENVIRONMENT_KEY, expect.anything());

  lastResponse.resolve();
  await changed;
  expect(setItem).toHaveBeenCalledWith(ENVIRONMENT_KEY, 'test');
  expect(onEnvironmentChange).toHaveBeenCalledOnce();
});

it('a user who logs in again during the switch is logged out, because the token is for the old cloud', async () => {
  const changed = changeEnvironment('test');
  await vi.waitFor(() => expect(getToken()).toBe(''));

  store.dispatch(accountActions.setAccountToken('another token for the old cloud'));
  lastResponse.resolve();
  await changed;

  expect(getToken()).toBe('');
});
