import { useEffect, useState } from 'react';
import { Text } from 'react-native';
import { describe, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { type AccountState, accountActions } from '#/core/account/accountSlice';
import { navigate } from '#/core/navigation/navigation';
import { ModalRoute, Route, SettingRoute } from '#/core/navigation/routes';
import { readyScreen } from '#/ui/navigation/lazyScreen';
import { modalScreens } from './testing/fewScreens';
import { loggedIn, openLink, startNavigation, untilTabsReady } from './testing/startNavigation';

// This test replaces the real screens by a few simple ones, which show only a text.
vi.mock('#/account/IntroNavigator', () => ({ IntroNavigator: () => <Text>Intro</Text> }));
vi.mock('./VerifyNavigator', () => ({ VerifyNavigator: () => <Text>Verification</Text> }));
vi.mock('./screens', () => import('./testing/fewScreens'));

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

// The simple screens show their name, and what the link has passed to them.
describe.each([
  ['/modal_error/E%2F3/lamp-1', 'ModalError {"error":"E/3","localDeviceId":"lamp-1"}'],
  ['/link/alexa?code=a&state=b', 'SettingAlexa {"code":"a","state":"b"}'],
])('the link %s', (link, textOfScreen) => {
  const linkedScreen = page.getByText(textOfScreen);

  test('disappears from the address bar, because it may contain a secret', async () => {
    openLink(link, loggedOut);
    await expect.element(page.getByText('Intro')).toBeVisible();

    expect(window.location.pathname + window.location.search).toBe('/');
  });

  test('opens its screen after the login', async () => {
    const { dispatch } = openLink(link, loggedOut);
    await expect.element(page.getByText('Intro')).toBeVisible();

    dispatch(accountActions.setAccount(loggedIn));

    await expect.element(linkedScreen).toBeVisible();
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
  modalScreens[ModalRoute.ONBOARDING] = readyScreen(ScreenWithLateHeading);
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
