import { SafeAreaProvider } from 'react-native-safe-area-context';
import { Provider } from 'react-redux';
import { homeSlices } from '#/control/testing/openTestControls';
import { type AccountState, accountActions } from '#/core/account/accountSlice';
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
