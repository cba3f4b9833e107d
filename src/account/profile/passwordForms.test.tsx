import { beforeEach, describe, expect, it, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { accountActions } from '#/core/account/accountSlice';
import { dispatch, getState } from '#/core/store/storeAccess';
import { button, openScreen } from '#/effects/testing/showScreens';
import { GENERAL_ERROR } from '../testing/failures';
import { ChangePasswordScreen } from './ChangePasswordScreen';
import { ForgotPasswordScreen } from './ForgotPasswordScreen';
import { expectAndCloseAlert, field, openFormFromProfile } from './testing/profileForms';

const api = vi.hoisted(() => ({ profileChangePassword: vi.fn(), profileRequestPasswordReset: vi.fn() }));
vi.mock('#/communication/cloud/api/ApiProvider', () => ({ useApi: () => api }));

const noNetwork = new Error('no network');

beforeEach(() => {
  vi.resetAllMocks();
  dispatch(accountActions.setAccountToken('token'));
  dispatch(accountActions.updateProfile({ email: 'Ada@example.com', isConfirmedEmail: true }));
});

describe('a new password', () => {
  beforeEach(() => openFormFromProfile(ChangePasswordScreen));

  it('is validated before it is sent', async () => {
    await fillIn({ old: '   ', next: 'seven 7', repeated: 'other' });
    await userEvent.tab();

    await expect.element(page.getByText('Old password is required')).toBeVisible();
    await expect.element(page.getByText('Password must have at least 8 characters')).toBeVisible();
    await expect.element(page.getByText('Password must match')).toBeVisible();
    expect(api.profileChangePassword).not.toHaveBeenCalled();
  });

  it('ends the login when the cloud has accepted it', async () => {
    api.profileChangePassword.mockResolvedValue({ success: true });

    await fillIn({ old: ' old ', next: 'quite another', repeated: 'quite another' });
    await userEvent.click(button('Change password'));

    await expectAndCloseAlert('Your password is changed. Please log in with the new one.');
    expect(getState().account.accountToken).toBe('');
    // The blanks are part of the old password.
    expect(api.profileChangePassword).toHaveBeenCalledExactlyOnceWith(' old ', 'quite another');
  });

  it.each([
    [
      'the old password is wrong',
      { answer: async () => ({ statusCode: 400, code: 'incorrect_password' }), alert: 'Invalid password' },
    ],
    ['the cloud is out of reach', { answer: () => Promise.reject(noNetwork), alert: GENERAL_ERROR }],
  ])('doesn’t end the login if %s', async (_, { answer, alert }) => {
    api.profileChangePassword.mockImplementationOnce(answer);

    await fillIn({ old: 'old', next: 'quite another', repeated: 'quite another' });
    await userEvent.click(button('Change password'));

    await expectAndCloseAlert(alert);
    await expect.element(button('Change password')).toBeEnabled();
    expect(getState().account.accountToken).toBe('token');
  });

  async function fillIn({ old, next, repeated }: { old: string; next: string; repeated: string }) {
    await userEvent.fill(field('Old password'), old);
    await userEvent.fill(field('New password'), next);
    await userEvent.fill(field('Verify password'), repeated);
  }
});

describe('the e-mail for a forgotten password', () => {
  beforeEach(() => openFormFromProfile(ForgotPasswordScreen));

  it('goes to the user’s own address, without blanks', async () => {
    // Some accounts have been created with blanks around the address.
    dispatch(accountActions.updateProfile({ email: ' Ada@example.com ' }));
    api.profileRequestPasswordReset.mockResolvedValue({ success: true });
    await expect.element(page.getByText('It goes to Ada@example.com.')).toBeVisible();

    await userEvent.click(button('Email me'));

    await expectAndCloseAlert('We have sent you an e-mail');
    expect(openScreen()).toBe('Profile');
    expect(api.profileRequestPasswordReset).toHaveBeenCalledExactlyOnceWith('Ada@example.com');
  });

  it('can be requested again if the cloud is out of reach', async () => {
    api.profileRequestPasswordReset.mockRejectedValueOnce(noNetwork);

    await userEvent.click(button('Email me'));

    await expectAndCloseAlert(GENERAL_ERROR);
    expect(openScreen()).toBe('Form');
    await expect.element(button('Email me')).toBeEnabled();
  });
});
