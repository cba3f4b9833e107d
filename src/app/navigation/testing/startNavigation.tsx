import { SafeAreaProvider } from 'react-native-safe-area-context';
import { Provider } from 'react-redux';
import { expect } from 'vitest';
import { page } from 'vitest/browser';
import { homeSlices } from '#/control/testing/openTestStore';
import { type AccountState, accountActions } from '#/core/account/accountSlice';
import { navigationRef } from '#/core/navigation/navigation';
import { createTestStore } from '#/core/store/testing/createTestStore';
import { PhoneScreen } from '#/platform/PhoneScreen';
import { drawPage } from '#/platform/testing/drawPage';
import { Navigation } from '../Navigation';

export const loggedIn: AccountState = {
  accountToken: 'token',
  user: { isConfirmedEmail: true },
  terms: false,
  isLoading: false,
};

/** Draws the app's navigation for a user with this account. Returns the store. */
export function startNavigation(account: AccountState) {
  const store = createTestStore(homeSlices);
  store.dispatch(accountActions.setAccount(account));
  drawPage(
    <PhoneScreen>
      <Provider store={store}>
        <SafeAreaProvider>
          <Navigation />
        </SafeAreaProvider>
      </Provider>
    </PhoneScreen>,
  );
  return store;
}

/** Starts the navigation for a user who is logged in. Waits until the first tab is visible and `navigate` works. */
export async function openTabs(): Promise<void> {
  startNavigation(loggedIn);
  await expect.element(page.getByText('First tab')).toBeVisible();
  await expect.poll(() => navigationRef.isReady()).toBe(true); // this can be a moment later
}
