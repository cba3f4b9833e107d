import { beforeEach, describe, expect, it, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { AuthRoute } from '#/core/navigation/routes';
import { getState } from '#/core/store/storeAccess';
import { createDeferred } from '#/core/testing/createDeferred';
import { button } from '#/effects/testing/showScreens';
import { GENERAL_ERROR, REFUSED } from '../testing/failures';
import {
  emailField,
  listAlerts,
  openWithoutLogin,
  passwordField,
  typeCredentials,
} from '../testing/signInScreens';

const api = vi.hoisted(() => ({ profileLogin: vi.fn(), getSettingsFromCloud: vi.fn(), profileGet: vi.fn() }));
vi.mock('#/communication/cloud/api/ApiProvider', () => ({ useApi: () => api }));
/** The last step of a login: the app takes on the skin of the account. */
const changeSkin = vi.hoisted(() => vi.fn());
vi.mock('#/ui/theme/useSkinChange', () => ({ useSkinChange: () => changeSkin }));
vi.mock('#/core/connectivity', () => ({ isPhoneOffline: async () => false }));

const login = { accountToken: 'token' };
const profile = { id: 'kim', isConfirmedEmail: true };

beforeEach(() => {
  vi.resetAllMocks();
  api.profileLogin.mockResolvedValue(login);
  api.getSettingsFromCloud.mockResolvedValue({ configuration: { isVanteriBlackSkinUser: true } });
  api.profileGet.mockResolvedValue(profile);
});

describe('a login', () => {
  it('needs an address and a password', async () => {
    openWithoutLogin(AuthRoute.LOGIN);
    await expect.element(button('Log in')).toBeDisabled();

    await typeCredentials();

    await expect.element(button('Log in')).toBeEnabled();
  });

  it('happens only once, however often the user submits the form', async () => {
    openWithoutLogin(AuthRoute.LOGIN);
    const response = createDeferred<object>();
    api.profileLogin.mockReturnValue(response.promise);
    await typeCredentials();

    // While the cloud checks the password:
    await userEvent.keyboard('{Enter}{Enter}');
    await button('Log in').click({ force: true });
    response.resolve(login);
    // While the account is loading:
    await expect.poll(getAccount).toMatchObject({ accountToken: 'token', isLoading: true });
    await userEvent.click(passwordField);
    await userEvent.keyboard('{Enter}');

    expect(api.profileLogin).toHaveBeenCalledOnce();
    expect(changeSkin).toHaveBeenCalledOnce();
  });

  it('sends the address without blanks, but the password with them', async () => {
    openWithoutLogin(AuthRoute.LOGIN);

    await typeCredentials({ email: ' Kim@tovra.example ', password: ' long enough ' });
    await button('Log in').click();

    await expect.poll(() => changeSkin.mock.calls.length).toBe(1);
    const sentCredentials = { email: 'Kim@tovra.example', password: ' long enough ' };
    expect(api.profileLogin).toHaveBeenCalledExactlyOnceWith(sentCredentials);
  });

  it('keeps the form busy until the app opens the home', async () => {
    // The home never opens in this test.
    openWithoutLogin(AuthRoute.LOGIN);
    await typeCredentials();
    await button('Log in').click();

    await expect.poll(getAccount).toMatchObject({ isLoading: true, user: { id: 'kim', accountId: 'kim' } });
    await expect.element(button('Log in')).toHaveAttribute('aria-busy', 'true');
  });
});

describe('the user stays on the form, logged out,', () => {
  beforeEach(async () => {
    openWithoutLogin(AuthRoute.LOGIN);
    await typeCredentials();
  });

  it.each([
    ['the password is wrong', api.profileLogin],
    ['the settings are refused', api.getSettingsFromCloud],
    ['the profile is refused', api.profileGet],
  ])('if %s', async (_, request) => {
    request.mockResolvedValue(REFUSED); // only other failures reject the request

    await button('Log in').click();

    await expectFailureOf(request);
    expect(listAlerts()).toEqual([]);
  });

  it.each([
    ['the cloud is out of reach', api.profileLogin],
    ['the profile can’t be fetched', api.profileGet],
  ])('and sees an alert if %s', async (_, request) => {
    request.mockRejectedValue(new Error('no network'));

    await button('Log in').click();

    await expectFailureOf(request);
    expect(listAlerts()).toEqual([GENERAL_ERROR]);
  });

  async function expectFailureOf(request: typeof api.profileLogin) {
    await expect.poll(() => request.mock.calls.length).toBe(1);
    await expect.element(button('Log in')).not.toHaveAttribute('aria-busy', 'true');
    await expect.element(passwordField).toHaveValue('long enough');
    expect(getAccount()).toMatchObject({ accountToken: '', isLoading: false });
    expect(changeSkin).not.toHaveBeenCalled();
  }
});

describe('going back cancels the login', () => {
  beforeEach(async () => {
    openWithoutLogin(AuthRoute.REGISTER); // the screen to which the user goes back
    await button('Log in').click();
    await typeCredentials();
  });

  it('while the profile is loading', async () => {
    const response = createDeferred<object>();
    api.profileGet.mockReturnValue(response.promise);
    await userEvent.keyboard('{Enter}');
    await expect.poll(() => api.profileGet.mock.calls.length).toBe(1);

    await goBack();
    response.resolve(profile);

    await expectNoLogin();
    expect(changeSkin).not.toHaveBeenCalled();
  });

  it('while the skin of the account is loading', async () => {
    const skin = createDeferred();
    changeSkin.mockReturnValue(skin.promise);
    await userEvent.keyboard('{Enter}');
    await expect.poll(() => changeSkin.mock.calls.length).toBe(1);

    await goBack();
    skin.resolve();

    await expectNoLogin();
  });

  async function goBack() {
    await button('back').click();
    await expect.element(emailField).toHaveValue('');
  }

  async function expectNoLogin() {
    await new Promise((resolve) => setTimeout(resolve)); // time for the app to handle the late response
    expect(getAccount()).toMatchObject({ accountToken: '', isLoading: false });
  }
});

function getAccount() {
  return getState().account;
}
