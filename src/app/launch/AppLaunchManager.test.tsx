import { Text } from 'react-native';
import { Provider, useSelector } from 'react-redux';
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { accountActions, accountSlice, isLoggedIn } from '#/core/account/accountSlice';
import { useAppLaunchStore } from '#/core/appLaunchStore';
import { createTestStore } from '#/core/store/testing/createTestStore';
import { renderInKit } from '#/ui/kitPage/renderInKit';
import { AppLaunchManager } from './AppLaunchManager';
import { launchDevices } from './launchDevices';

vi.mock('#/communication/ConnectionProvider', () => ({ useCloudConnections: () => ({}) }));
vi.mock('./launchDevices', () => ({ launchDevices: vi.fn(() => () => {}) }));

test('devices are connected only after a login has loaded the account’s settings', async () => {
  const store = createTestStore([accountSlice]);
  useAppLaunchStore.getState().setUserSettingsReadyState('loaded'); // the app has started without an account
  renderInKit(
    <Provider store={store}>
      <AppLaunchManager>
        <LoginStatus />
      </AppLaunchManager>
    </Provider>,
  );
  await expect.element(page.getByText('nobody')).toBeVisible();

  store.dispatch(accountActions.setLoading(true));
  store.dispatch(accountActions.setAccountToken('token'));
  await expect.element(page.getByText('token')).toBeVisible();
  expect(launchDevices).not.toHaveBeenCalled();

  store.dispatch(accountActions.setLoading(false));
  await expect.poll(() => vi.mocked(launchDevices).mock.calls.length).toBe(1);
});

/** Shows the account's token, or "nobody" without a login. */
function LoginStatus() {
  return <Text>{useSelector(isLoggedIn) || 'nobody'}</Text>;
}
