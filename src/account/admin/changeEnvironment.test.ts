import { beforeEach, expect, it, vi } from 'vitest';
import { authService } from '#/communication/cloud/api/authService';
import { accountActions, accountSlice } from '#/core/account/accountSlice';
import { environmentChanged } from '#/core/environment';
import { createTestStore } from '#/core/store/testing/createTestStore';
import { createDeferred } from '#/devices/testing/createDeferred';
import { changeEnvironment } from './changeEnvironment';

vi.mock('#/platform/push', () => ({ getPushSubscriptionId: async () => 'phone' }));
const setItem = vi.hoisted(() => vi.fn(async () => {}));
vi.mock('#/core/appStorage', () => ({ appAsyncStorage: { getItem: async () => null, setItem } }));

const openStore = () => createTestStore([accountSlice]);
let store: ReturnType<typeof openStore>;
let lastResponse: ReturnType<typeof createDeferred<void>>;
const getToken = () => store.getState().account.accountToken;

beforeEach(() => {
  setItem.mockClear();
  store = openStore();
  store.dispatch(accountActions.setAccountToken('token'));
  lastResponse = createDeferred();
  vi.spyOn(authService, 'deletePushToken').mockReturnValue(lastResponse.promise);
});

it('logs out, and switches to the new cloud after the last response of the old one', async () => {
  const onEnvironmentChange = vi.fn();
  environmentChanged.listen(onEnvironmentChange);

  const changed = changeEnvironment('test');
  await vi.waitFor(() => expect(getToken()).toBe(''));
  expect(setItem).not.toHaveBeenCalledWith('tovra-env', expect.anything());

  lastResponse.resolve();
  await changed;
  expect(setItem).toHaveBeenCalledWith('tovra-env', 'test');
  expect(onEnvironmentChange).toHaveBeenCalledOnce();
});

it('also logs out a user who has logged in to the old cloud again in the meantime', async () => {
  const changed = changeEnvironment('test');
  await vi.waitFor(() => expect(getToken()).toBe(''));

  store.dispatch(accountActions.setAccountToken('another token for the old cloud'));
  lastResponse.resolve();
  await changed;

  expect(getToken()).toBe('');
});
