import { useRoute } from '@react-navigation/native';
import { useEffect, useState } from 'react';
import { Pressable, Text } from 'react-native';
import { SafeAreaProvider } from 'react-native-safe-area-context';
import Toast from 'react-native-toast-message';
import { Provider } from 'react-redux';
import { beforeEach, describe, expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { homeSlices } from '#/control/testing/openTestStore';
import { type AccountState, accountActions } from '#/core/account/accountSlice';
import { navigate, navigationRef } from '#/core/navigation/navigation';
import { ModalRoute, Route, SettingRoute } from '#/core/navigation/routes';
import { createTestStore } from '#/core/store/testing/createTestStore';
import { keepDeepLink } from '#/platform/deepLink';
import { PhoneScreen } from '#/platform/PhoneScreen';
import { drawPage } from '#/platform/testing/drawPage';
import { CUSTOM_TOAST_VARIANTS } from '#/ui/alerts/toastVariants';
import { readyScreen } from '#/ui/navigation/lazyScreen';
import { Navigation } from './Navigation';
import { modalScreens, settingsScreens, tabScreens } from './screens';

vi.mock('#/account/IntroNavigator', () => ({ IntroNavigator: () => <Text>Intro</Text> }));
vi.mock('./VerifyNavigator', () => ({ VerifyNavigator: () => <Text>Verification</Text> }));

// Simple screens replace the real ones.
vi.mock('./screens', () => ({ tabScreens: {}, modalScreens: {}, filterScreens: {}, settingsScreens: {} }));
Object.assign(tabScreens, {
  [Route.DEVICES_GROUPS_ROOMS]: readyScreen(() => <Text>First tab</Text>),
  [Route.SETTING]: readyScreen(() => <Text>Settings tab</Text>),
});
Object.assign(modalScreens, { [ModalRoute.ERROR]: readyScreen(ScreenWithParams) });
Object.assign(settingsScreens, { [SettingRoute.ALEXA]: readyScreen(ScreenWithParams) });

const loggedIn: AccountState = {
  accountToken: 'token',
  user: { isConfirmedEmail: true },
  terms: false,
  isLoading: false,
};
const loggedOut: AccountState = { ...loggedIn, accountToken: '' };
const loggingIn: AccountState = { ...loggedIn, isLoading: true };
const unconfirmed: AccountState = { ...loggedIn, user: { isConfirmedEmail: false } };

test.each([
  ['the intro without a login', loggedOut, 'Intro'],
  ['the intro while a login is in progress', loggingIn, 'Intro'],
  ['the verification if the address is not confirmed', unconfirmed, 'Verification'],
  ['the tabs after a login', loggedIn, 'First tab'],
])('the app starts with %s', async (_, account, text) => {
  startNavigation(account);

  await expect.element(page.getByText(text)).toBeVisible();
});

describe('a link to the app', () => {
  const link = '/link/alexa?code=a&state=b';
  const linkedScreen = page.getByText('SettingAlexa {"code":"a","state":"b"}');

  test('disappears from the address bar, because it may contain a secret', async () => {
    openLink(link, loggedOut);
    await expect.element(page.getByText('Intro')).toBeVisible();

    expect(window.location.pathname + window.location.search).toBe('/');
  });

  // Each screen shows its name and the parameters that the link has passed to it.
  test.each([
    [link, linkedScreen],
    ['/modal_error/E%2F3/lamp-1', page.getByText('ModalError {"error":"E/3","localDeviceId":"lamp-1"}')],
  ])('opens its screen after the login: %s', async (eachLink, screen) => {
    const { dispatch } = openLink(eachLink, loggedOut);
    await expect.element(page.getByText('Intro')).toBeVisible();

    dispatch(accountActions.setAccount(loggedIn));

    await expect.element(screen).toBeVisible();
  });

  test('opens a screen that the back key closes', async () => {
    openLink(link, loggedIn);
    await expect.element(linkedScreen).toBeVisible();

    await userEvent.keyboard('{Escape}');

    await expect.element(linkedScreen).not.toBeInTheDocument();
    await expect.element(page.getByText('First tab')).toBeVisible();
  });
});

test('calling `navigate` before the app has any screens doesn’t break later calls', async () => {
  navigate(Route.SETTING);
  startNavigation(loggedIn);
  await untilTabsReady();

  navigate(SettingRoute.ALEXA);

  await expect.element(page.getByText('SettingAlexa')).toBeVisible();
});

test('the heading of a new screen gets the focus, even if it appears a second later', async () => {
  Object.assign(modalScreens, { [ModalRoute.ONBOARDING]: readyScreen(ScreenWithLateHeading) });
  startNavigation(loggedIn);
  await untilTabsReady();

  navigate(ModalRoute.ONBOARDING);

  await expect.poll(() => document.activeElement?.textContent).toBe('Late heading');
});

/** Is empty for as long as a slow phone needs to render a large screen. */
function ScreenWithLateHeading() {
  const [isRendered, setIsRendered] = useState(false);
  useEffect(() => {
    const timer = setTimeout(setIsRendered, 1000, true);
    return () => clearTimeout(timer);
  }, []);
  return isRendered && <Text role="heading">Late heading</Text>;
}

const settingsTab = page.getByRole('tab', { name: 'Settings' });

describe('with tabs at the bottom,', () => {
  beforeEach(async () => {
    startNavigation(loggedIn);
    await untilTabsReady();
  });

  test('a tab that the user has left is invisible and out of reach', async () => {
    await settingsTab.click();
    await expect.element(page.getByText('Settings tab')).toBeVisible();

    // The browser ignores clicks and keys in an element with the attribute `inert`.
    const unreachable = page.getByText('First tab').element().closest('[inert]');
    expect(unreachable).not.toBeNull();
    expect(getComputedStyle(unreachable!).opacity).toBe('0');
  });

  test('a click on a tab counts even if the mouse moves', async () => {
    await userEvent.dragAndDrop(settingsTab, settingsTab, {
      sourcePosition: { x: 10, y: 10 },
      targetPosition: { x: 30, y: 10 },
      steps: 4,
    });

    await expect.element(settingsTab).toHaveAttribute('aria-selected', 'true');
  });

  test('a toast appears in the lower half of the screen, above the tabs', async () => {
    Toast.show({ type: CUSTOM_TOAST_VARIANTS.SUCCESS, text1: 'Connected to device', autoHide: false });
    onTestFinished(() => Toast.hide());

    const getTabs = () => page.getByRole('tablist').element().getBoundingClientRect();
    const getToast = () => page.getByRole('alert').element().getBoundingClientRect();
    await vi.waitFor(() => expect(getToast().bottom).toBeLessThan(getTabs().top));
    expect(getToast().top).toBeGreaterThan(window.innerHeight / 2);
  });
});

test('a double tap that closes a screen doesn’t select the tab behind it', async () => {
  Object.assign(modalScreens, { [ModalRoute.ADD_TIMER]: readyScreen(ClosingScreen) });
  startNavigation(loggedIn);
  await untilTabsReady();
  const { x, y } = settingsTab.element().getBoundingClientRect();
  // Taps whatever is in front at the place of the tab. `settingsTab.click()` would wait until that is the tab.
  const tap = () => (document.elementFromPoint(x + 10, y + 10) as HTMLElement).click();
  navigate(ModalRoute.ADD_TIMER);
  const screen = page.getByText('Tap to close');
  await expect.element(screen).toBeVisible();
  const closed = untilRemoved(screen.element());

  tap();
  await closed;
  tap();

  await settingsTab.hover(); // waits until the tab can be tapped again
  await expect.element(settingsTab).toHaveAttribute('aria-selected', 'false');
});

/** Covers the tabs, and closes wherever it is tapped. */
function ClosingScreen() {
  return (
    <Pressable style={{ flex: 1 }} onPress={() => navigationRef.goBack()}>
      <Text>Tap to close</Text>
    </Pressable>
  );
}
/** Resolves as soon as the element has disappeared. Polling would notice that too late for a double tap. */
function untilRemoved(element: Element): Promise<void> {
  return new Promise((resolve) => {
    const observer = new MutationObserver(() => {
      if (element.isConnected) return;
      observer.disconnect();
      resolve();
    });
    observer.observe(document.body, { childList: true, subtree: true });
  });
}

/** Draws the app's navigation for a user with this account. Returns the store. */
function startNavigation(account: AccountState) {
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

/** Does what happens when a user opens a link in a browser: the link is in the address bar, and the app starts. */
function openLink(link: string, account: AccountState) {
  const testUrl = window.location.href;
  history.replaceState(null, '', link);
  onTestFinished(() => history.replaceState(null, '', testUrl));
  keepDeepLink();
  return startNavigation(account);
}

/** Waits until the first tab is visible and `navigate` works, which can be a moment later. */
async function untilTabsReady(): Promise<void> {
  await expect.element(page.getByText('First tab')).toBeVisible();
  await expect.poll(() => navigationRef.isReady()).toBe(true);
}

/** Shows its name and parameters. */
function ScreenWithParams() {
  const { name, params } = useRoute();
  return <Text>{`${name} ${JSON.stringify(params)}`}</Text>;
}
