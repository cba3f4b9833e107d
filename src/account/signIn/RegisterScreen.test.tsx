import { beforeEach, describe, expect, it, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { AuthRoute } from '#/core/navigation/routes';
import { getState } from '#/core/store/storeAccess';
import { createDeferred } from '#/core/testing/createDeferred';
import { button } from '#/effects/testing/showScreens';
import {
  emailField,
  firstNameField,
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

const newAccount = {
  accountToken: 'new',
  user: { isConfirmedEmail: false },
  terms: false,
  isLoading: false,
};

beforeEach(() => {
  api.profileRegister.mockReset().mockResolvedValue(newAccount);
});

describe('a registration', () => {
  it('can’t be sent until the user has accepted the terms, not even with the keyboard', async () => {
    openWithoutLogin(AuthRoute.REGISTER);
    await userEvent.fill(firstNameField, 'Kim');
    await typeCredentials();

    await userEvent.keyboard('{Enter}');

    await expect.element(button('Create account')).toBeDisabled();
    expect(api.profileRegister).not.toHaveBeenCalled();
  });

  it('contains the user’s data, the accepted terms and the app’s language', async () => {
    openWithoutLogin(AuthRoute.REGISTER);
    await userEvent.fill(firstNameField, 'Kim');
    await typeCredentials({ email: ' Kim@tovra.example ', password: ' long enough ' });

    await page.getByRole('checkbox').click();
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
    openWithoutLogin(AuthRoute.LOGIN);
    await button('Sign up').click();
    await acceptTerms();
    await userEvent.fill(firstNameField, 'Kim');
    await typeCredentials();
    await userEvent.keyboard('{Enter}');
    await expect.poll(() => api.profileRegister.mock.calls.length).toBe(1);

    await button('back').click();
    await expect.element(emailField).toHaveValue(''); // the login is open, with its empty form
    response.resolve(newAccount);

    await new Promise((resolve) => setTimeout(resolve)); // time for the app to handle the late response
    expect(getState().account).toMatchObject({ accountToken: '', isLoading: false });
  });
});

describe('a registration with an address that already has an account', () => {
  beforeEach(() => {
    api.profileRegister.mockRejectedValue({ statusCode: 409 }); // "Conflict"
    openWithoutLogin(AuthRoute.LOGIN);
  });

  it('leads to the login, and explains why without an alert', async () => {
    await registerFromLogin({ email: 'kim@tovra.example', password: 'long enough' });

    await expect.element(button('Log in')).toBeEnabled();
    await expectExplanation();
  });

  it('fills the login with the typed values', async () => {
    await registerFromLogin({ email: ' Kim@tovra.example ', password: 'long enough' });

    await expectLoginWith({ email: 'Kim@tovra.example', password: 'long enough' });
  });

  it('replaces the values of an earlier attempt in the login', async () => {
    await registerFromLogin({ email: ' Kim@tovra.example ', password: 'long enough' });
    await expectLoginWith({ email: 'Kim@tovra.example', password: 'long enough' });

    await registerFromLogin({ email: ' Kim@tovra.example ', password: 'quite another' });

    await expectLoginWith({ email: 'Kim@tovra.example', password: 'quite another' });
    await expectExplanation();
  });

  /** The explanation is part of the screen, so there is no alert. */
  async function expectExplanation() {
    const explanation = page.getByText('There is already an account with this e-mail address');
    await expect.element(explanation).toBeVisible();
    expect(listAlerts()).toEqual([]);
  }

  async function registerFromLogin(credentials: { email: string; password: string }) {
    await button('Sign up').click();
    await acceptTerms();
    await userEvent.fill(firstNameField, 'Kim');
    await typeCredentials(credentials);
    await button('Create account').click();
  }

  async function expectLoginWith({ email, password }: { email: string; password: string }) {
    await expect.element(button('Create account')).not.toBeInTheDocument();
    await expect.element(button('Log in')).toBeEnabled();
    await expect.element(emailField).toHaveValue(email);
    await expect.element(passwordField).toHaveValue(password);
  }
});

/** Ticks the checkbox, unless it is still ticked from an earlier attempt. */
async function acceptTerms() {
  if (!getState().account.terms) await page.getByRole('checkbox').click();
}
