import { beforeEach, describe, expect, it, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { accountActions } from '#/core/account/accountSlice';
import { AuthRoute } from '#/core/navigation/routes';
import { dispatch, getState } from '#/core/store/storeAccess';
import { createDeferred } from '#/core/testing/createDeferred';
import { untilIdle } from '#/core/testing/untilIdle';
import { button } from '#/ui/testing/button';
import {
  emailField,
  listAlerts,
  openWithoutLogin,
  passwordField,
  typeCredentials,
} from '../testing/signInScreens';

const api = vi.hoisted(() => ({ profileRegister: vi.fn() }));
vi.mock('#/communication/cloud/api/ApiProvider', () => ({ useApi: () => api }));
vi.mock('#/i18n/locale', async (original) => ({
  ...(await original<object>()),
  getLocale: async () => 'de',
}));

const termsCheckbox = page.getByRole('checkbox');
const newAccount = {
  accountToken: 'new',
  user: { isConfirmedEmail: false },
  terms: false,
  isLoading: false,
};

beforeEach(() => {
  api.profileRegister.mockReset().mockResolvedValue(newAccount);
  openWithoutLogin(AuthRoute.LOGIN);
});

/** Opens the form from the login, and fills it in. The user still has to accept the terms. */
async function fillIn(credentials: { email: string; password: string }) {
  await button('Sign up').click();
  await page.getByPlaceholder('First name').fill('Kim');
  await typeCredentials(credentials);
}

describe('a registration', () => {
  beforeEach(() => fillIn({ email: 'Kim@tovra.example', password: ' long enough ' }));

  it('can be sent with Enter only after the user has accepted the terms', async () => {
    await userEvent.keyboard('{Enter}');
    await expect.element(button('Create account')).toBeDisabled();
    expect(api.profileRegister).not.toHaveBeenCalled();

    await termsCheckbox.click();
    await passwordField.click();
    await userEvent.keyboard('{Enter}');
    await expect.poll(() => api.profileRegister).toHaveBeenCalledOnce();
  });

  it('contains the user’s data, the accepted terms and the app’s language', async () => {
    await termsCheckbox.click();
    await button('Create account').click();

    await expect.poll(() => getState().account.accountToken).toBe('new');
    expect(api.profileRegister).toHaveBeenCalledExactlyOnceWith({
      firstName: 'Kim',
      lastName: '',
      email: 'Kim@tovra.example',
      password: ' long enough ', // spaces can be part of a password
      acceptedTermsOfUseVersion: '2020-08-25',
      acceptedDataPrivacyPolicyVersion: '2020-08-25',
      locale: 'de',
    });
  });

  it('is cancelled if the user goes back', async () => {
    const response = createDeferred<object>();
    api.profileRegister.mockReturnValue(response.promise);
    await termsCheckbox.click();
    await button('Create account').click();
    await expect.poll(() => api.profileRegister).toHaveBeenCalledOnce();

    await button('back').click();
    await expect.element(button('Create account')).not.toBeInTheDocument();
    response.resolve(newAccount);

    await untilIdle();
    expect(getState().account).toMatchObject({ accountToken: '', isLoading: false });
  });
});

describe('a registration with an address that already has an account', () => {
  const conflict = { statusCode: 409 };
  beforeEach(() => {
    api.profileRegister.mockRejectedValue(conflict);
    dispatch(accountActions.setTermsAccepted(true));
  });

  async function register(credentials: { email: string; password: string }) {
    await fillIn(credentials);
    await button('Create account').click();
    await expect.element(button('Create account')).not.toBeInTheDocument();
  }

  it('leads to the login, which explains why and has the typed values', async () => {
    await register({ email: 'Kim@tovra.example', password: 'long enough' });

    await expect
      .element(page.getByText('There is already an account with this e-mail address'))
      .toBeVisible();
    await expect.element(emailField).toHaveValue('Kim@tovra.example');
    await expect.element(passwordField).toHaveValue('long enough');
    await expect.element(button('Log in')).toBeEnabled();
    expect(listAlerts()).toEqual([]);
  });

  it('replaces the password of an earlier attempt in the login', async () => {
    await register({ email: 'kim@tovra.example', password: 'first password' });
    await register({ email: 'kim@tovra.example', password: 'second password' });

    await expect.element(passwordField).toHaveValue('second password');
  });
});
