import { beforeEach, expect, it, vi } from 'vitest';
import { authService } from '#/communication/cloud/api/authService';
import { accountActions, accountSlice } from '#/core/account/accountSlice';
import { environmentChanged } from '#/core/environment';
import { createTestStore } from '#/core/store/testing/createTestStore';
import { createDeferred } from '#/core/testing/createDeferred';
import { storedTexts } from '#/core/testing/fakeStorage';
import { changeEnvironment } from './changeEnvironment';

vi.mock('#/platform/push', () => ({ getPushSubscriptionId: async () => 'phone' }));
vi.mock('#/platform/storage', () => import('#/core/testing/fakeStorage'));

const openStore = () => createTestStore([accountSlice]);
let store: ReturnType<typeof openStore>;
/** The old cloud's response to the removal of this phone from its push service, the last request of a logout. */
let lastResponse: ReturnType<typeof createDeferred<void>>;

const getToken = () => store.getState().account.accountToken;
const getStoredCloud = () => storedTexts.get('tovra-env');

beforeEach(() => {
  storedTexts.clear();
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
  expect(getStoredCloud()).toBeUndefined();

  lastResponse.resolve();
  await changed;
  expect(getStoredCloud()).toBe('test');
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
