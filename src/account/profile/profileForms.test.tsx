import { beforeEach, describe, expect, it, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { openTestControls } from '#/control/testing/openTestControls';
import { getOpenScreen, showScreens } from '#/control/testing/showScreens';
import { accountActions } from '#/core/account/accountSlice';
import { navigate } from '#/core/navigation/navigation';
import { ProfileRoute } from '#/core/navigation/routes';
import { dispatch, getState } from '#/core/store/storeAccess';
import { button } from '#/ui/testing/button';
import { ChangePasswordScreen } from './ChangePasswordScreen';
import { EditProfileScreen } from './EditProfileScreen';
import { ForgotPasswordScreen } from './ForgotPasswordScreen';

const { PROFIL, EDIT, CHANGE_PASSWORD, FORGOT_PASSWORD } = ProfileRoute;

const api = vi.hoisted(() => ({
  profileEdit: vi.fn(),
  profileChangePassword: vi.fn(),
  profileRequestPasswordReset: vi.fn(),
}));
vi.mock('#/communication/cloud/api/ApiProvider', () => ({ useApi: () => api }));

const noNetwork = new Error('no network');
const GENERAL_ERROR = 'Houston, we got a problem';
const user = { firstName: 'Ada', email: 'Ada@example.com', isConfirmedEmail: true };

beforeEach(async () => {
  vi.resetAllMocks();
  const home = openTestControls();
  dispatch(accountActions.updateProfile(user));
  await showScreens(home, {
    [PROFIL]: null,
    [EDIT]: <EditProfileScreen />,
    [CHANGE_PASSWORD]: <ChangePasswordScreen />,
    [FORGOT_PASSWORD]: <ForgotPasswordScreen />,
  });
});

const field = (name: string) => page.getByLabelText(name, { exact: true });

async function expectAndCloseAlert(text: string) {
  await expect.element(page.getByRole('alertdialog').getByText(text)).toBeVisible();
  await userEvent.click(button('OK'));
}

describe('a new name', () => {
  beforeEach(() => navigate(EDIT));

  it('can’t be empty', async () => {
    await userEvent.fill(field('Name'), '  ');

    await expect.element(button('Save')).toBeDisabled();
  });

  it('is stored when the cloud has saved it', async () => {
    api.profileEdit.mockResolvedValue({ firstName: 'Grace' });

    await userEvent.fill(field('Name'), 'Grace');
    await userEvent.click(button('Save'));

    await expect.poll(getOpenScreen).toBe(PROFIL);
    expect(api.profileEdit).toHaveBeenCalledExactlyOnceWith({ firstName: 'Grace' });
    expect(getState().account.user).toEqual({ ...user, firstName: 'Grace' });
  });

  it('stays in the form if the cloud refuses it', async () => {
    api.profileEdit.mockResolvedValueOnce(undefined); // the real API has already shown an alert

    await userEvent.fill(field('Name'), 'Grace');
    await userEvent.click(button('Save'));
    await vi.waitFor(() => expect(api.profileEdit).toHaveBeenCalledOnce());

    await expectUnsavedName('Grace');
  });

  it('stays in the form if the cloud is out of reach', async () => {
    api.profileEdit.mockRejectedValueOnce(noNetwork);

    await userEvent.fill(field('Name'), 'Grace');
    await userEvent.click(button('Save'));
    await expectAndCloseAlert(GENERAL_ERROR);

    await expectUnsavedName('Grace');
  });

  async function expectUnsavedName(name: string) {
    await expect.element(button('Save')).toBeEnabled();
    await expect.element(field('Name')).toHaveValue(name);
    expect(getOpenScreen()).toBe(EDIT);
    expect(getState().account.user.firstName).toBe('Ada');
  }
});

it('a name can be changed even if the account’s e-mail address has blanks around it', async () => {
  api.profileEdit.mockResolvedValue({ firstName: 'Grace' });
  dispatch(accountActions.updateProfile({ email: ' ada@example.com ' }));
  navigate(EDIT); // the form reads the profile only once, when it opens

  await userEvent.fill(field('Name'), 'Grace');
  await userEvent.click(button('Save'));

  await expect.poll(getOpenScreen).toBe(PROFIL);
  expect(api.profileEdit).toHaveBeenCalledExactlyOnceWith({ firstName: 'Grace' });
});

describe('a new password', () => {
  beforeEach(() => navigate(CHANGE_PASSWORD));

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
  beforeEach(() => navigate(FORGOT_PASSWORD));

  it('goes to the user’s own address, without blanks', async () => {
    // Some accounts have been created with blanks around the address.
    dispatch(accountActions.updateProfile({ email: ' Ada@example.com ' }));
    api.profileRequestPasswordReset.mockResolvedValue({ success: true });
    await expect.element(page.getByText('It goes to Ada@example.com.')).toBeVisible();

    await userEvent.click(button('Email me'));

    await expectAndCloseAlert('We have sent you an e-mail');
    expect(getOpenScreen()).toBe(PROFIL);
    expect(api.profileRequestPasswordReset).toHaveBeenCalledExactlyOnceWith('Ada@example.com');
  });

  it('can be requested again if the cloud is out of reach', async () => {
    api.profileRequestPasswordReset.mockRejectedValueOnce(noNetwork);

    await userEvent.click(button('Email me'));

    await expectAndCloseAlert(GENERAL_ERROR);
    expect(getOpenScreen()).toBe(FORGOT_PASSWORD);
    await expect.element(button('Email me')).toBeEnabled();
  });
});
