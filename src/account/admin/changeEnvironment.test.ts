import { expect, it, vi } from 'vitest';
import { authService } from '#/communication/cloud/api/authService';
import { accountActions, accountSlice } from '#/core/account/accountSlice';
import { environmentChanged } from '#/core/environment';
import { createTestStore } from '#/core/store/testing/createTestStore';
import { changeEnvironment } from './changeEnvironment';

vi.mock('#/platform/push', () => ({ getPushSubscriptionId: async () => 'phone' }));
const setItem = vi.hoisted(() => vi.fn(async () => {}));
vi.mock('#/core/appStorage', () => ({ appAsyncStorage: { getItem: async () => null, setItem } }));

it('switches to the new cloud only after the last request to the old one', async () => {
  const store = createTestStore([accountSlice]);
  store.dispatch(accountActions.setAccountToken('old'));
  let answer = () => {};
  const deletePushToken = vi
    .spyOn(authService, 'deletePushToken')
    .mockReturnValue(new Promise<void>((resolve) => (answer = resolve)));

  const onEnvironmentChange = vi.fn();
  environmentChanged.listen(onEnvironmentChange);
  const changed = changeEnvironment('test');
  await vi.waitFor(() => expect(deletePushToken).toHaveBeenCalledOnce());
  await vi.waitFor(() => expect(store.getState().account.accountToken).toBe(''));
  expect(setItem).not.toHaveBeenCalledWith('tovra-env', expect.anything());

  store.dispatch(accountActions.setAccountToken('again, in the old cloud'));
  answer();
  await changed;
  expect(store.getState().account.accountToken).toBe('');
  expect(setItem).toHaveBeenCalledWith('tovra-env', 'test');
  expect(onEnvironmentChange).toHaveBeenCalledOnce();
});
