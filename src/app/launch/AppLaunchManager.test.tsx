/*
 * Logs a user in while the settings readiness still says loaded from the start without a user, and
 * checks that the launch of the devices waits for the account's loading to end. The real store and
 * component run, while connections and launchDevices are mocked.
 */
import { Text } from 'react-native';
import { Provider, useSelector } from 'react-redux';
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { accountActions, accountSlice, getAccountToken } from '#/core/account/accountSlice';
import { useAppLaunchStore } from '#/core/appLaunchStore';
import { createTestStore } from '#/core/store/testing/createTestStore';
import { renderInKit } from '#/ui/kitPage/renderInKit';
import { AppLaunchManager } from './AppLaunchManager';
import { launchDevices } from './launchDevices';

vi.mock('#/communication/ConnectionProvider', () => ({ useCloudConnections: () => ({}) }));
// The mock returns a function because the component keeps the result and calls it to end the
// launch.
vi.mock('./launchDevices', () => ({ launchDevices: vi.fn(() => () => {}) }));

test('after a login, devices are connected only once the user’s settings have loaded', async () => {
  const store = createTestStore([accountSlice]);
  // The app has started without a user, so there were no settings to wait for.
  useAppLaunchStore.getState().setUserSettingsReadyState('loaded');
  renderInKit(
    <Provider store={store}>
      <AppLaunchManager>
        <LoginStatus />
      </AppLaunchManager>
    </Provider>,
  );
  await expect.element(page.getByText('Logged out')).toBeVisible();

  // Has to come before the token; with a token and no loading, the component would launch at once.
  store.dispatch(accountActions.setLoading(true)); // starts to load the user's settings
  store.dispatch(accountActions.setAccountToken('any token'));
  await expect.element(page.getByText('Logged in')).toBeVisible();
  // The visible text shows that the login has been rendered, so the missing call isn't just a late
  // one.
  expect(launchDevices).not.toHaveBeenCalled();

  store.dispatch(accountActions.setLoading(false));
  await expect.poll(() => vi.mocked(launchDevices).mock.calls.length).toBe(1);
});

function LoginStatus() {
  return <Text>{useSelector(getAccountToken) ? 'Logged in' : 'Logged out'}</Text>;
}
