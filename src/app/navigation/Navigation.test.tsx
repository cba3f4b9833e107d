import { useEffect, useState } from 'react';
import { Text } from 'react-native';
import { describe, expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { type AccountState, accountActions } from '#/core/account/accountSlice';
import { navigate } from '#/core/navigation/navigation';
import { ModalRoute, Route, SettingRoute } from '#/core/navigation/routes';
import { keepDeepLink } from '#/platform/deepLink';
import { readyScreen } from '#/ui/navigation/lazyScreen';
import { modalScreens } from './testing/fewScreens';
import { loggedIn, openTabs, startNavigation } from './testing/startNavigation';

vi.mock('#/account/IntroNavigator', () => ({ IntroNavigator: () => <Text>Intro</Text> }));
vi.mock('./VerifyNavigator', () => ({ VerifyNavigator: () => <Text>Verification</Text> }));

// Simple screens replace the real ones. All except the tabs show their name and the parameters that they were opened with.
vi.mock('./screens', () => import('./testing/fewScreens'));

const loggedOut: AccountState = { ...loggedIn, accountToken: '' };
const loggingIn: AccountState = { ...loggedIn, isLoading: true };
const unconfirmed: AccountState = { ...loggedIn, user: { isConfirmedEmail: false } };

test.each([
  ['the intro without a login', { account: loggedOut, text: 'Intro' }],
  ['the intro while a login is in progress', { account: loggingIn, text: 'Intro' }],
  ['the verification if the address is not confirmed', { account: unconfirmed, text: 'Verification' }],
  ['the tabs after a login', { account: loggedIn, text: 'First tab' }],
])('the app starts with %s', async (_, { account, text }) => {
  startNavigation(account);

  await expect.element(page.getByText(text)).toBeVisible();
});

describe('a link to the app', () => {
  const link = '/link/alexa?code=a&state=b';

  test('disappears from the address bar, because it may contain a secret', async () => {
    openLink(link, loggedOut);
    await expect.element(page.getByText('Intro')).toBeVisible();

    expect(window.location.pathname + window.location.search).toBe('/');
  });

  test('opens its screen after the login', async () => {
    const { dispatch } = openLink('/modal_error/E%2F3/lamp-1', loggedOut);
    await expect.element(page.getByText('Intro')).toBeVisible();

    dispatch(accountActions.setAccount(loggedIn));

    const screen = page.getByText('ModalError {"error":"E/3","localDeviceId":"lamp-1"}');
    await expect.element(screen).toBeVisible();
  });

  test('opens a screen that the back key closes', async () => {
    openLink(link, loggedIn);
    const linkedScreen = page.getByText('SettingAlexa {"code":"a","state":"b"}');
    await expect.element(linkedScreen).toBeVisible();

    await userEvent.keyboard('{Escape}');

    await expect.element(linkedScreen).not.toBeInTheDocument();
    await expect.element(page.getByText('First tab')).toBeVisible();
  });
});

test('calling `navigate` before the app has any screens doesn’t break later calls', async () => {
  navigate(Route.SETTING);
  await openTabs();

  navigate(SettingRoute.ALEXA);

  await expect.element(page.getByText('SettingAlexa')).toBeVisible();
});

test('the heading of a new screen gets the focus, even if it appears a second later', async () => {
  modalScreens[ModalRoute.ONBOARDING] = readyScreen(ScreenWithLateHeading);
  await openTabs();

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

/** Does what happens when a user opens a link in a browser: the link is in the address bar, and the app starts. */
function openLink(link: string, account: AccountState) {
  const testUrl = window.location.href;
  history.replaceState(null, '', link);
  onTestFinished(() => history.replaceState(null, '', testUrl));
  keepDeepLink();
  return startNavigation(account);
}
