import { Text } from 'react-native';
import { beforeEach, describe, expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { type AccountState, accountActions } from '#/core/account/accountSlice';
import { keepDeepLink } from '#/platform/deepLink';
import { loggedIn, startNavigation } from './testing/startNavigation';

// In place of the real screens, there are a few simple ones. Most of them show only their name and their parameters.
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

describe.each([
  {
    link: '/modal_error/E%2F3/lamp-1',
    screen: 'ModalError',
    parameters: '{"error":"E/3","localDeviceId":"lamp-1"}',
  },
  {
    link: '/link/alexa?code=a&state=b',
    screen: 'SettingAlexa',
    parameters: '{"code":"a","state":"b"}',
  },
])('the link $link', ({ link, screen, parameters }) => {
  const linkedScreen = page.getByText(`${screen} ${parameters}`);

  beforeEach(() => {
    const testUrl = window.location.href;
    history.replaceState(null, '', link);
    onTestFinished(() => history.replaceState(null, '', testUrl));
    keepDeepLink(); // takes the link out of the address bar, as at each start of the app
  });

  test('disappears from the address bar, because it may contain a secret', async () => {
    startNavigation(loggedOut);
    await expect.element(page.getByText('Intro')).toBeVisible();

    expect(window.location.pathname + window.location.search).toBe('/');
  });

  test('opens its screen after the login', async () => {
    const { dispatch } = startNavigation(loggedOut);
    await expect.element(page.getByText('Intro')).toBeVisible();

    dispatch(accountActions.setAccount(loggedIn));

    await expect.element(linkedScreen).toBeVisible();
  });

  test('opens a screen that the back key closes', async () => {
    startNavigation(loggedIn);
    await expect.element(linkedScreen).toBeVisible();

    await userEvent.keyboard('{Escape}');

    await expect.element(linkedScreen).not.toBeInTheDocument();
    await expect.element(firstTab).toBeVisible();
  });
});
