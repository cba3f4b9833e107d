import { beforeEach, describe, expect, it, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { AuthRoute } from '#/core/navigation/routes';
import { getState } from '#/core/store/storeAccess';
import { createDeferred } from '#/core/testing/createDeferred';
import { untilIdle } from '#/core/testing/untilIdle';
import { ThemeVariants } from '#/core/themes/themeVariants';
import { button } from '#/ui/testing/button';
import {
  emailField,
  listAlerts,
  openWithoutLogin,
  passwordField,
  typeCredentials,
} from '../testing/signInScreens';

const api = vi.hoisted(() => ({ profileLogin: vi.fn(), getSettingsFromCloud: vi.fn(), profileGet: vi.fn() }));
vi.mock('#/communication/cloud/api/ApiProvider', () => ({ useApi: () => api }));
/** Called when a customer of a partner logs in, because the partner has its own skin, Vanteri. */
const changeSkin = vi.hoisted(() => vi.fn());
vi.mock('#/ui/theme/useSkinChange', () => ({ useSkinChange: () => changeSkin }));
vi.mock('#/core/connectivity', () => ({ isPhoneOffline: async () => false }));

// The settings of two users.
const ordinaryUser = { configuration: {} };
const customerOfPartner = { configuration: { isVanteriBlackSkinUser: true } };

const login = { accountToken: 'token' };
const profile = { id: 'kim', isConfirmedEmail: true };

beforeEach(() => {
  vi.resetAllMocks();
  api.profileLogin.mockResolvedValue(login);
  api.getSettingsFromCloud.mockResolvedValue(ordinaryUser);
  api.profileGet.mockResolvedValue(profile);
});

describe('a login', () => {
  beforeEach(() => openWithoutLogin(AuthRoute.LOGIN));

  it('needs an address and a password', async () => {
    await expect.element(button('Log in')).toBeDisabled();

    await typeCredentials();

    await expect.element(button('Log in')).toBeEnabled();
  });

  it('happens only once if the user submits the form again while the cloud checks the password', async () => {
    const response = createDeferred<object>();
    api.profileLogin.mockReturnValue(response.promise);
    await typeCredentials();

    await userEvent.keyboard('{Enter}{Enter}');
    await button('Log in').click({ force: true }); // although the button is busy
    response.resolve(login);

    await expectOneLogin();
  });

  // In the app, the home opens once the account has loaded. In this test, the account never finishes loading.
  it('happens only once if the user submits the form again while the account is loading', async () => {
    await typeCredentials();
    await userEvent.keyboard('{Enter}');
    await expect.poll(getAccount).toMatchObject({ accountToken: 'token', isLoading: true });
    await expect.element(button('Log in')).toHaveAttribute('aria-busy', 'true');

    await userEvent.click(passwordField);
    await userEvent.keyboard('{Enter}');

    await expectOneLogin();
  });

  it('sends what the user has typed, and stores their profile', async () => {
    await typeCredentials({ email: 'Kim@tovra.example', password: ' long enough ' });
    await button('Log in').click();

    await expect
      .poll(getAccount)
      .toMatchObject({ accountToken: 'token', user: { id: 'kim', accountId: 'kim' } });
    expect(api.profileLogin).toHaveBeenCalledExactlyOnceWith({
      email: 'Kim@tovra.example',
      password: ' long enough ', // spaces can be part of a password
    });
  });

  it.each([
    [
      'shows the partner’s skin to a customer of a partner',
      { settings: customerOfPartner, skinChanges: [[ThemeVariants.VANTERI]] },
    ],
    ['doesn’t change the skin of other users', { settings: ordinaryUser, skinChanges: [] }],
  ])('%s', async (_, { settings, skinChanges }) => {
    api.getSettingsFromCloud.mockResolvedValue(settings);
    await typeCredentials();
    await button('Log in').click();

    await expect.poll(getAccount).toMatchObject({ accountToken: 'token' });
    expect(changeSkin.mock.calls).toEqual(skinChanges);
  });

  async function expectOneLogin() {
    await expect.poll(getAccount).toMatchObject({ accountToken: 'token', isLoading: true });
    await untilIdle();
    expect(api.profileLogin).toHaveBeenCalledOnce();
  }
});

describe('a failed login of a partner’s customer', () => {
  beforeEach(async () => {
    api.getSettingsFromCloud.mockResolvedValue(customerOfPartner);
    openWithoutLogin(AuthRoute.LOGIN);
    await typeCredentials();
  });

  it.each([
    ['the password is wrong', api.profileLogin],
    ['the settings are refused', api.getSettingsFromCloud],
    ['the profile is refused', api.profileGet],
  ])('leaves the user on the form, without a second alert, if %s', async (_, request) => {
    request.mockResolvedValue(undefined); // the real API has already shown an alert

    await button('Log in').click();

    await expectFormAfterFailureOf(request);
    expect(listAlerts()).toEqual([]);
  });

  it.each([
    ['the cloud is out of reach', api.profileLogin],
    ['the profile can’t be fetched', api.profileGet],
  ])('shows an alert on the form if %s', async (_, request) => {
    request.mockRejectedValue(new Error('no network'));

    await button('Log in').click();

    await expectFormAfterFailureOf(request);
    expect(listAlerts()).toEqual(['Houston, we got a problem']);
  });

  async function expectFormAfterFailureOf(request: typeof api.profileLogin) {
    await expect.poll(() => request).toHaveBeenCalledOnce();
    await expect.element(button('Log in')).not.toHaveAttribute('aria-busy', 'true');
    await expect.element(passwordField).toHaveValue('long enough');
    expect(getAccount()).toMatchObject({ accountToken: '', isLoading: false });
    expect(changeSkin).not.toHaveBeenCalled(); // only a successful login shows the partner's skin
  }
});

describe('going back cancels a login of a partner’s customer', () => {
  beforeEach(async () => {
    api.getSettingsFromCloud.mockResolvedValue(customerOfPartner);
    openWithoutLogin(AuthRoute.REGISTER);
    await button('Log in').click(); // a link to the login form
    await typeCredentials();
  });

  it('while the profile is loading', async () => {
    const response = createDeferred<object>();
    api.profileGet.mockReturnValue(response.promise);
    await userEvent.keyboard('{Enter}');
    await expect.poll(() => api.profileGet).toHaveBeenCalledOnce();

    await goBack();
    response.resolve(profile);

    await expectNoLogin();
    expect(changeSkin).not.toHaveBeenCalled();
  });

  it('while the skin of the account is loading', async () => {
    const skin = createDeferred();
    changeSkin.mockReturnValue(skin.promise);
    await userEvent.keyboard('{Enter}');
    await expect.poll(() => changeSkin).toHaveBeenCalledOnce();

    await goBack();
    skin.resolve();

    await expectNoLogin();
  });

  async function goBack() {
    await button('back').click();
    await expect.element(emailField).toHaveValue(''); // the empty form for a registration
  }

  async function expectNoLogin() {
    await untilIdle();
    expect(getAccount()).toMatchObject({ accountToken: '', isLoading: false });
  }
});

function getAccount() {
  return getState().account;
}
