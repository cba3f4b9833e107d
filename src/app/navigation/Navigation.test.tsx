import { Text } from 'react-native';
import { SafeAreaProvider } from 'react-native-safe-area-context';
import Toast from 'react-native-toast-message';
import { Provider } from 'react-redux';
import { beforeEach, describe, expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { homeSlices } from '#/control/testing/openTestControls';
import { type AccountState, accountActions } from '#/core/account/accountSlice';
import { navigate, navigationRef } from '#/core/navigation/navigation';
import { ModalRoute, Route, SettingRoute } from '#/core/navigation/routes';
import { createTestStore } from '#/core/store/testing/createTestStore';
import { keepDeepLink } from '#/platform/deepLink';
import { PhoneScreen } from '#/platform/PhoneScreen';
import { drawPage } from '#/platform/testing/drawPage';
import { CUSTOM_TOAST_VARIANTS } from '#/ui/alerts/toastVariants';
import { Navigation } from './Navigation';

// In place of the real screens, there are a few simple ones. Most only show their name, and their parameters as JSON.
vi.mock('#/account/IntroNavigator', () => ({ IntroNavigator: () => <Text>Intro</Text> }));
vi.mock('./VerifyNavigator', () => ({ VerifyNavigator: () => <Text>Verification</Text> }));
vi.mock('./screens', () => import('./testing/fewScreens'));

const loggedIn: AccountState = {
  accountToken: 'token',
  user: { isConfirmedEmail: true },
  terms: false,
  isLoading: false,
};
const loggedOut = { ...loggedIn, accountToken: '' };
const loggingIn = { ...loggedIn, isLoading: true };
const unconfirmed = { ...loggedIn, user: { isConfirmedEmail: false } };

const firstTab = page.getByText('First tab');

test.each([
  ['the intro without a login', loggedOut, 'Intro'],
  ['the intro while a login is in progress', loggingIn, 'Intro'],
  ['the verification if the address is not confirmed', unconfirmed, 'Verification'],
  ['the tabs after a login', loggedIn, 'First tab'],
])('the app starts with %s', async (_, account, text) => {
  startApp(account);

  await expect.element(page.getByText(text)).toBeVisible();
});

describe.each([
  ['/modal_error/E%2F3/lamp-1', 'ModalError', { error: 'E/3', localDeviceId: 'lamp-1' }],
  ['/link/alexa?code=a&state=b', 'SettingAlexa', { code: 'a', state: 'b' }],
])('the link %s', (link, name, parameters) => {
  const linkedScreen = page.getByText(`${name} ${JSON.stringify(parameters)}`);

  beforeEach(() => {
    const testUrl = window.location.href;
    history.replaceState(null, '', link);
    onTestFinished(() => history.replaceState(null, '', testUrl));
    keepDeepLink();
  });

  test('disappears from the address bar, and opens its screen as soon as the user is logged in', async () => {
    const { dispatch } = startApp(loggedOut);
    await expect.element(page.getByText('Intro')).toBeVisible();
    expect(window.location.pathname + window.location.search).toBe('/');

    dispatch(accountActions.setAccount(loggedIn));

    await expect.element(linkedScreen).toBeVisible();
  });

  test('opens a screen from which the back key leads to the tabs', async () => {
    startApp(loggedIn);
    await expect.element(linkedScreen).toBeVisible();

    await userEvent.keyboard('{Escape}');

    await expect.element(linkedScreen).not.toBeInTheDocument();
    await expect.element(firstTab).toBeVisible();
  });
});

test('code outside the screens can open a screen, even if an attempt before the start was ignored', async () => {
  navigate(Route.SETTING); // nothing has been rendered yet
  startApp(loggedIn);
  await expect.element(firstTab).toBeVisible();

  navigate(SettingRoute.ALEXA);

  await expect.element(page.getByText('SettingAlexa')).toBeVisible();
});

describe('after a login', () => {
  beforeEach(async () => {
    startApp(loggedIn);
    await expect.element(firstTab).toBeVisible();
  });

  test('a tab that the user has left is invisible and out of reach', async () => {
    await page.getByRole('tab', { name: 'Settings' }).click();
    await expect.element(page.getByText('Settings tab')).toBeVisible();

    const unreachable = firstTab.element().closest('[inert]');
    expect(unreachable).not.toBeNull();
    expect(getComputedStyle(unreachable!).opacity).toBe('0');
  });

  test('a click on a tab counts even if the mouse moves', async () => {
    const tab = page.getByRole('tab', { name: 'Settings' });

    await userEvent.dragAndDrop(tab, tab, {
      sourcePosition: { x: 10, y: 10 },
      targetPosition: { x: 30, y: 10 },
      steps: 4,
    });

    await expect.element(tab).toHaveAttribute('aria-selected', 'true');
  });

  test('a toast appears in the lower half of the screen, above the tabs', async () => {
    Toast.show({ type: CUSTOM_TOAST_VARIANTS.SUCCESS, text1: 'Connected to device', autoHide: false });
    onTestFinished(() => Toast.hide());

    const getTabs = () => page.getByRole('tablist').element().getBoundingClientRect();
    const getToast = () => page.getByRole('alert').element().getBoundingClientRect();
    await vi.waitFor(() => expect(getToast().bottom).toBeLessThan(getTabs().top));
    expect(getToast().top).toBeGreaterThan(window.innerHeight / 2);
  });

  test('the heading of a new screen gets the focus, even if it appears late', async () => {
    navigate(ModalRoute.ONBOARDING); // in these tests, this screen shows its heading only after a second

    await expect.poll(() => document.activeElement?.textContent).toBe('Late heading');
  });

  test('the second of two taps on a button that closes a form does not reach the screen below', async () => {
    const settingsTab = page.getByRole('tab', { name: 'Settings' }).element();
    const { x, y } = settingsTab.getBoundingClientRect();
    // What a tap at the tab's place hits. While the form closes, this must not be the tab.
    const findTapTarget = () => document.elementFromPoint(x + 10, y + 10) as HTMLElement;
    navigate(ModalRoute.ERROR, { error: 'E3', localDeviceId: 'lamp-1' });
    await expect.element(page.getByText('ModalError')).toBeVisible();

    navigationRef.goBack(); // as the first tap does
    await untilGone(page.getByText('ModalError').element());
    findTapTarget().click(); // the second tap

    await expect.poll(() => settingsTab.contains(findTapTarget())).toBe(true); // the tab can be tapped again
    await expect.element(settingsTab).toHaveAttribute('aria-selected', 'false');
  });
});

/** Resolves at the moment when an element disappears. Polling could notice that too late. */
const untilGone = (element: Element): Promise<void> =>
  new Promise((resolve) => {
    const observer = new MutationObserver(() => {
      if (element.isConnected) return;
      observer.disconnect();
      resolve();
    });
    observer.observe(document.body, { childList: true, subtree: true });
  });

function startApp(account: AccountState) {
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
