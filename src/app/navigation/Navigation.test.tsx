import { Text } from 'react-native';
import { beforeEach, describe, expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { type AccountState, accountActions } from '#/core/account/accountSlice';
import { navigate } from '#/core/navigation/navigation';
import { ModalRoute, Route, SettingRoute } from '#/core/navigation/routes';
import { keepDeepLink } from '#/platform/deepLink';
import { loggedIn, startNavigation, untilTabsReady } from './testing/startNavigation';

// In place of the real screens, there are a few simple ones.
vi.mock('#/account/IntroNavigator', () => ({ IntroNavigator: () => <Text>Intro</Text> }));
vi.mock('./VerifyNavigator', () => ({ VerifyNavigator: () => <Text>Verification</Text> }));
vi.mock('./screens', () => import('./testing/fewScreens'));

const loggedOut: AccountState = { ...loggedIn, accountToken: '' };
const loggingIn: AccountState = { ...loggedIn, isLoading: true };
const unconfirmed: AccountState = { ...loggedIn, user: { isConfirmedEmail: false } };

const firstTab = page.getByText('First tab');

test.each([
  ['the intro without a login', loggedOut, 'Intro'],
  ['the intro while a login is in progress', loggingIn, 'Intro'],
  ['the verification if the address is not confirmed', unconfirmed, 'Verification'],
  ['the tabs after a login', loggedIn, 'First tab'],
])('the app starts with %s', async (_, account, text) => {
  startNavigation(account);

  await expect.element(page.getByText(text)).toBeVisible();
});

// The simple screens of these links show only their name and the parameters from the link.
describe.each([
  ['an error', '/modal_error/E%2F3/lamp-1', 'ModalError {"error":"E/3","localDeviceId":"lamp-1"}'],
  ['the Alexa settings', '/link/alexa?code=a&state=b', 'SettingAlexa {"code":"a","state":"b"}'],
])('a link to %s', (_, link, textOnScreen) => {
  const linkedScreen = page.getByText(textOnScreen);

  beforeEach(() => {
    const testUrl = window.location.href;
    history.replaceState(null, '', link);
    onTestFinished(() => history.replaceState(null, '', testUrl));
    keepDeepLink(); // The app does this before it shows anything.
  });

  test('disappears from the address bar, because it may contain a secret code', async () => {
    startNavigation(loggedOut);
    await expect.element(page.getByText('Intro')).toBeVisible();

    expect(window.location.pathname + window.location.search).toBe('/');
  });

  test('opens its screen as soon as the user is logged in', async () => {
    const { dispatch } = startNavigation(loggedOut);
    await expect.element(page.getByText('Intro')).toBeVisible();

    dispatch(accountActions.setAccount(loggedIn));

    await expect.element(linkedScreen).toBeVisible();
  });

  test('opens a screen from which the back key leads to the tabs', async () => {
    startNavigation(loggedIn);
    await expect.element(linkedScreen).toBeVisible();

    await userEvent.keyboard('{Escape}');

    await expect.element(linkedScreen).not.toBeInTheDocument();
    await expect.element(firstTab).toBeVisible();
  });
});

test('`navigate` opens a screen, although an earlier call came before the app had any screens', async () => {
  navigate(Route.SETTING); // is ignored
  startNavigation(loggedIn);
  await untilTabsReady();

  navigate(SettingRoute.ALEXA);

  await expect.element(page.getByText('SettingAlexa')).toBeVisible();
});

test('the heading of a new screen gets the focus, even if it appears late', async () => {
  startNavigation(loggedIn);
  await untilTabsReady();

  const screenWithLateHeading = ModalRoute.ONBOARDING; // Here, its heading appears only after a second.
  navigate(screenWithLateHeading);

  await expect.poll(() => document.activeElement?.textContent).toBe('Late heading');
});
