import { NavigationContainer } from '@react-navigation/native';
import { createStackNavigator } from '@react-navigation/stack';
import type { ComponentType } from 'react';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { accountActions } from '#/core/account/accountSlice';
import { navigationRef } from '#/core/navigation/navigation';
import { dispatch, getState } from '#/core/store/storeAccess';
import { button, openScreen } from '#/effects/testing/showScreens';
import { AlertProvider } from '#/ui/alerts/AlertProvider';
import { renderInKit } from '#/ui/kitPage/renderInKit';
import { GENERAL_ERROR, REFUSED } from '../testing/failures';
import { ChangePasswordScreen } from './ChangePasswordScreen';
import { EditProfileScreen } from './EditProfileScreen';
import { ForgotPasswordScreen } from './ForgotPasswordScreen';

const api = vi.hoisted(() => ({
  profileEdit: vi.fn(),
  profileChangePassword: vi.fn(),
  profileRequestPasswordReset: vi.fn(),
}));
vi.mock('#/communication/cloud/api/ApiProvider', () => ({ useApi: () => api }));

/** Some accounts have been created with blanks around the address. */
const user = { firstName: 'Ada', email: ' Ada@example.com ', isConfirmedEmail: true };
const noNetwork = new Error('no network');

const field = (name: string) => page.getByLabelText(name, { exact: true });

beforeEach(() => {
  vi.resetAllMocks();
  dispatch(accountActions.setAccountToken('token'));
  dispatch(accountActions.updateProfile(user));
});

describe('a new name', () => {
  beforeEach(() => open(EditProfileScreen));

  it('can’t be empty', async () => {
    await userEvent.fill(field('Name'), '  ');

    await expect.element(button('Save')).toBeDisabled();
  });

  it('is stored when the cloud has saved it', async () => {
    api.profileEdit.mockResolvedValue({ firstName: 'Grace' });

    await userEvent.fill(field('Name'), 'Grace');
    await userEvent.click(button('Save'));

    await expect.poll(openScreen).toBe('Profile');
    expect(api.profileEdit).toHaveBeenCalledExactlyOnceWith({ firstName: 'Grace' });
    expect(getState().account.user).toEqual({ ...user, firstName: 'Grace' });
  });

  it('stays in the form if the cloud refuses it', async () => {
    api.profileEdit.mockResolvedValueOnce(REFUSED);

    await userEvent.fill(field('Name'), 'Grace');
    await userEvent.click(button('Save'));
    await vi.waitFor(() => expect(api.profileEdit).toHaveBeenCalledOnce());

    await expectUnsavedName('Grace');
  });

  it('stays in the form if the cloud is out of reach', async () => {
    api.profileEdit.mockRejectedValueOnce(noNetwork);

    await userEvent.fill(field('Name'), 'Grace');
    await userEvent.click(button('Save'));
    await closeAlert(GENERAL_ERROR);

    await expectUnsavedName('Grace');
  });

  async function expectUnsavedName(name: string) {
    await expect.element(button('Save')).toBeEnabled();
    await expect.element(field('Name')).toHaveValue(name);
    expect(openScreen()).toBe('Form');
    expect(getState().account.user.firstName).toBe('Ada');
  }
});

describe('a new password', () => {
  beforeEach(() => open(ChangePasswordScreen));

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

    await closeAlert('Your password is changed. Please log in with the new one.');
    expect(getState().account.accountToken).toBe('');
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

    await fillIn({ old: ' old ', next: 'quite another', repeated: 'quite another' });
    await userEvent.click(button('Change password'));

    await closeAlert(alert);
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
  beforeEach(async () => {
    await open(ForgotPasswordScreen);
    await expect.element(page.getByText('It goes to Ada@example.com.')).toBeVisible();
  });

  it('goes to the user’s own address, without blanks', async () => {
    api.profileRequestPasswordReset.mockResolvedValue({ success: true });

    await userEvent.click(button('Email me'));

    await closeAlert('We have sent you an e-mail');
    expect(openScreen()).toBe('Profile');
    expect(api.profileRequestPasswordReset).toHaveBeenCalledExactlyOnceWith('Ada@example.com');
  });

  it('can be requested again if the cloud is out of reach', async () => {
    api.profileRequestPasswordReset.mockRejectedValueOnce(noNetwork);

    await userEvent.click(button('Email me'));

    await closeAlert(GENERAL_ERROR);
    expect(openScreen()).toBe('Form');
    await expect.element(button('Email me')).toBeEnabled();
  });
});

const Stack = createStackNavigator();
const Profile = () => null;

/** Opens a form on top of the profile. */
async function open(form: ComponentType) {
  const routes = [{ name: 'Profile' }, { name: 'Form' }];
  renderInKit(
    <AlertProvider>
      <NavigationContainer ref={navigationRef} initialState={{ index: 1, routes }}>
        <Stack.Navigator screenOptions={{ animation: 'none' }}>
          <Stack.Screen name="Profile" component={Profile} />
          <Stack.Screen name="Form" component={form} />
        </Stack.Navigator>
      </NavigationContainer>
    </AlertProvider>,
  );
  await expect.poll(openScreen).toBe('Form');
}

async function closeAlert(text: string) {
  await expect.element(page.getByRole('alertdialog').getByText(text)).toBeVisible();
  await userEvent.click(button('OK'));
}
