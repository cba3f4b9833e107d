import { NavigationContainer } from '@react-navigation/native';
import { createStackNavigator } from '@react-navigation/stack';
import type { ComponentType } from 'react';
import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { accountActions } from '#/core/account/accountSlice';
import { navigationRef } from '#/core/navigation/navigation';
import { dispatch, getState } from '#/core/store/storeAccess';
import { AlertProvider } from '#/ui/alerts/AlertProvider';
import { renderInKit } from '#/ui/kitPage/renderInKit';
import { ChangePasswordScreen } from './ChangePasswordScreen';
import { EditProfileScreen } from './EditProfileScreen';
import { ForgotPasswordScreen } from './ForgotPasswordScreen';

const api = vi.hoisted(() => ({
  profileEdit: vi.fn(),
  profileChangePassword: vi.fn(),
  profileRequestPasswordReset: vi.fn(),
}));
vi.mock('#/communication/cloud/api/ApiProvider', () => ({ useApi: () => api }));

const user = { firstName: 'Ada', email: ' Ada@example.com ', isConfirmedEmail: true };
const Stack = createStackNavigator();
const Profile = () => null;

beforeEach(() => {
  vi.resetAllMocks();
  dispatch(accountActions.setAccountToken('token'));
  dispatch(accountActions.updateProfile(user));
});

async function open(screen: ComponentType) {
  const routes = [{ name: 'profile' }, { name: 'form' }];
  renderInKit(
    <AlertProvider>
      <NavigationContainer ref={navigationRef} initialState={{ index: 1, routes }}>
        <Stack.Navigator screenOptions={{ animation: 'none' }}>
          <Stack.Screen name="profile" component={Profile} />
          <Stack.Screen name="form" component={screen} />
        </Stack.Navigator>
      </NavigationContainer>
    </AlertProvider>,
  );
  await expect.poll(() => navigationRef.getCurrentRoute()?.name).toBe('form');
}
const currentRoute = () => navigationRef.getCurrentRoute()?.name;
const field = (name: string) => page.getByLabelText(name, { exact: true });
const button = (name: string) => page.getByRole('button', { name, exact: true }).last();
const press = (name: string) => userEvent.click(button(name));
const closeAlert = async (text: string) => {
  await expect.element(page.getByRole('alertdialog').getByText(text)).toBeVisible();
  await press('OK');
};

test('a new name is shown only after the cloud has saved it, and stays in the form until then', async () => {
  await open(EditProfileScreen);
  await userEvent.fill(field('Name'), '  ');
  await expect.element(button('Save')).toBeDisabled();
  await userEvent.fill(field('Name'), 'Grace');
  await press('Save'); // refused with an alert
  await vi.waitFor(() => expect(api.profileEdit).toHaveBeenCalledExactlyOnceWith({ firstName: 'Grace' }));
  api.profileEdit.mockRejectedValueOnce(new Error('no network'));
  await press('Save');
  await closeAlert('Houston, we got a problem');
  expect(currentRoute()).toBe('form');
  await expect.element(field('Name')).toHaveValue('Grace');
  expect(getState().account.user.firstName).toBe('Ada');

  api.profileEdit.mockResolvedValue({ firstName: 'Grace' });
  await press('Save');
  await expect.poll(currentRoute).toBe('profile');
  expect(getState().account.user).toEqual({ ...user, firstName: 'Grace' });
});

test('a new password is validated, and ends the login only after the cloud has accepted it', async () => {
  await open(ChangePasswordScreen);
  await userEvent.fill(field('Old password'), '   ');
  await userEvent.fill(field('New password'), 'seven 7');
  await userEvent.fill(field('Verify password'), 'other');
  await userEvent.tab();
  for (const fault of [
    'Old password is required',
    'Password must have at least 8 characters',
    'Password must match',
  ])
    await expect.element(page.getByText(fault)).toBeVisible();
  expect(api.profileChangePassword).not.toHaveBeenCalled();

  await userEvent.fill(field('Old password'), ' old ');
  await userEvent.fill(field('New password'), 'quite another');
  await userEvent.fill(field('Verify password'), 'quite another');
  api.profileChangePassword.mockResolvedValueOnce({ statusCode: 400, code: 'incorrect_password' });
  await press('Change password');
  await closeAlert('Invalid password');
  api.profileChangePassword.mockRejectedValueOnce(new Error('no network'));
  await press('Change password');
  await closeAlert('Houston, we got a problem');
  expect(getState().account.accountToken).toBe('token');

  api.profileChangePassword.mockResolvedValueOnce({ success: true });
  await press('Change password');
  await closeAlert('Your password is changed. Please log in with the new one.');
  expect(getState().account.accountToken).toBe('');
  expect(api.profileChangePassword).toHaveBeenLastCalledWith(' old ', 'quite another');
});

test('the e-mail for a new password goes to the user’s own address, and failures are shown', async () => {
  await open(ForgotPasswordScreen);
  await expect.element(page.getByText('It goes to Ada@example.com.')).toBeVisible();
  api.profileRequestPasswordReset.mockRejectedValueOnce(new Error('no network'));
  await press('Email me');
  await closeAlert('Houston, we got a problem');
  expect(currentRoute()).toBe('form');
  api.profileRequestPasswordReset.mockResolvedValue({ success: true });
  await press('Email me');
  await closeAlert('We have sent you an e-mail');
  expect(currentRoute()).toBe('profile');
  expect(api.profileRequestPasswordReset).toHaveBeenLastCalledWith('Ada@example.com');
});
