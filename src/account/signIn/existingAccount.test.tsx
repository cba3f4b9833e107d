/*
 * Tests how the registration passes a user on to the login when the cloud reports a conflict. The
 * API is replaced by one whose registration is rejected each time, while the screens and the store
 * are real. Each test starts at the login and returns there through register().
 */
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { page } from 'vitest/browser';
import { accountActions } from '#/core/account/accountSlice';
import { AuthRoute } from '#/core/navigation/routes';
import { dispatch } from '#/core/store/storeAccess';
import { button } from '#/effects/testing/showScreens';
import {
  emailField,
  firstNameField,
  listAlerts,
  openWithoutLogin,
  passwordField,
  typeCredentials,
} from '../testing/signInScreens';

/**
 * The status code is all that the registration looks at to recognise a taken address.
 */
const conflict = { statusCode: 409 };
const api = { profileRegister: () => Promise.reject(conflict) };
vi.mock('#/communication/cloud/api/ApiProvider', () => ({ useApi: () => api }));
vi.mock('#/i18n/locale', async (original) => ({
  ...(await original<object>()),
  getLocale: async () => 'de',
}));

describe('a registration with an address that already has an account', () => {
  // Starting at the login puts that screen beneath the registration. Without accepted terms, the
  // button would stay disabled.
  beforeEach(() => {
    openWithoutLogin(AuthRoute.LOGIN);
    dispatch(accountActions.setTermsAccepted(true));
  });

  async function register(credentials: { email: string; password: string }) {
    await button('Sign up').click();
    await firstNameField.fill('Kim');
    await typeCredentials(credentials);
    await button('Create account').click();
    // Waits until the registration is gone, so that the fields found afterwards belong to the
    // login.
    await expect.element(button('Create account')).not.toBeInTheDocument();
  }

  it('leads to the login, and explains why without an alert', async () => {
    await register({ email: 'kim@tovra.example', password: 'long enough' });

    await expect.element(button('Log in')).toBeEnabled();
    await expectExplanationWithoutAlert();
  });

  it('fills the login with the typed values', async () => {
    // The spaces are removed by the schema, but the capital letter stays.
    await register({ email: ' Kim@tovra.example ', password: 'long enough' });

    await expect.element(emailField).toHaveValue('Kim@tovra.example');
    await expect.element(passwordField).toHaveValue('long enough');
  });

  it('replaces the password of an earlier attempt in the login', async () => {
    // The second attempt returns to a login that already holds the first password, so the new
    // values have to replace it.
    await register({ email: 'kim@tovra.example', password: 'first password' });
    await register({ email: 'kim@tovra.example', password: 'second password' });

    await expect.element(passwordField).toHaveValue('second password');
    await expectExplanationWithoutAlert();
  });

  async function expectExplanationWithoutAlert() {
    const explanation = page.getByText('There is already an account with this e-mail address');
    await expect.element(explanation).toBeVisible();
    expect(listAlerts()).toEqual([]);
  }
});
