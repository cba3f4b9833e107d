import { beforeEach, describe, expect, it, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { accountActions } from '#/core/account/accountSlice';
import { AuthRoute } from '#/core/navigation/routes';
import { dispatch, getState } from '#/core/store/storeAccess';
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

  it('contains the accepted terms and the app’s language', async () => {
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
      password: ' long enough ',
      acceptedTermsOfUseVersion: '2020-08-25',
      acceptedDataPrivacyPolicyVersion: '2020-08-25',
      locale: 'de',
    });
  });

  it('leads to the login with the typed values if the address already has an account', async () => {
    api.profileRegister.mockRejectedValue({ statusCode: 409 }); // "Conflict"
    openWithoutLogin(AuthRoute.LOGIN);

    // The second time, the new values have to replace those of the first time.
    for (const password of ['long enough', 'quite another']) {
      await button('Sign up').click();
      dispatch(accountActions.setTermsAccepted(true)); // as the checkbox does
      await userEvent.fill(firstNameField, 'Kim');
      await typeCredentials({ email: ' Kim@tovra.example ', password });
      await button('Create account').click();

      await expect.element(button('Create account')).not.toBeInTheDocument();
      await expect.element(button('Log in')).toBeEnabled();
      await expect.element(emailField).toHaveValue('Kim@tovra.example');
      await expect.element(passwordField).toHaveValue(password);
      await expect
        .element(page.getByText('There is already an account with this e-mail address'))
        .toBeVisible();
    }
    expect(listAlerts()).toEqual([]);
  });

  it('is cancelled if the user goes back', async () => {
    const response = createDeferred<object>();
    api.profileRegister.mockReturnValue(response.promise);
    openWithoutLogin(AuthRoute.LOGIN);
    await button('Sign up').click();
    dispatch(accountActions.setTermsAccepted(true));
    await userEvent.fill(firstNameField, 'Kim');
    await typeCredentials();
    await userEvent.keyboard('{Enter}');
    await expect.poll(() => api.profileRegister.mock.calls.length).toBe(1);

    await button('back').click();
    await expect.element(emailField).toHaveValue('');
    response.resolve(newAccount);

    await new Promise((resolve) => setTimeout(resolve)); // time for the app to handle the late response
    expect(getState().account).toMatchObject({ accountToken: '', isLoading: false });
  });
});
