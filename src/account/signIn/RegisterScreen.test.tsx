import { beforeEach, describe, expect, it, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { AuthRoute } from '#/core/navigation/routes';
import { getState } from '#/core/store/storeAccess';
import { createDeferred } from '#/core/testing/createDeferred';
import { button } from '#/effects/testing/showScreens';
import { emailField, firstNameField, openWithoutLogin, passwordField } from '../testing/signInScreens';

const api = vi.hoisted(() => ({ profileRegister: vi.fn() }));
vi.mock('#/communication/cloud/api/ApiProvider', () => ({ useApi: () => api }));
vi.mock('#/i18n/locale', async (original) => ({
  ...(await original<object>()),
  getLocale: async () => 'de',
}));

describe('a registration', () => {
  const termsCheckbox = page.getByRole('checkbox');
  const newAccount = {
    accountToken: 'new',
    user: { isConfirmedEmail: false },
    terms: false,
    isLoading: false,
  };

  beforeEach(async () => {
    api.profileRegister.mockReset().mockResolvedValue(newAccount);
    openWithoutLogin(AuthRoute.LOGIN);
    await button('Sign up').click();
    await firstNameField.fill('Kim');
    await emailField.fill(' Kim@tovra.example ');
    await passwordField.fill(' long enough ');
  });

  it('can be sent with Enter only after the user has accepted the terms', async () => {
    await userEvent.keyboard('{Enter}');
    await expect.element(button('Create account')).toBeDisabled();
    expect(api.profileRegister).not.toHaveBeenCalled();

    await termsCheckbox.click();
    await passwordField.click();
    await userEvent.keyboard('{Enter}');
    await expect.poll(() => api.profileRegister.mock.calls.length).toBe(1);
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
    await expect.poll(() => api.profileRegister.mock.calls.length).toBe(1);

    await button('back').click();
    await expect.element(button('Create account')).not.toBeInTheDocument();
    response.resolve(newAccount);

    await timeForLateResponse();
    expect(getState().account).toMatchObject({ accountToken: '', isLoading: false });
  });

  const timeForLateResponse = () => new Promise((resolve) => setTimeout(resolve));
});
