import { beforeEach, describe, expect, it, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { accountActions } from '#/core/account/accountSlice';
import { dispatch, getState } from '#/core/store/storeAccess';
import { button, openScreen } from '#/effects/testing/showScreens';
import { GENERAL_ERROR, REFUSED } from '../testing/failures';
import { EditProfileScreen } from './EditProfileScreen';
import { expectAndCloseAlert, field, openFormFromProfile } from './testing/profileForms';

const api = vi.hoisted(() => ({ profileEdit: vi.fn() }));
vi.mock('#/communication/cloud/api/ApiProvider', () => ({ useApi: () => api }));

const user = { firstName: 'Ada', email: 'ada@example.com', isConfirmedEmail: true };

beforeEach(() => {
  vi.resetAllMocks();
  dispatch(accountActions.setAccountToken('token'));
  dispatch(accountActions.updateProfile(user));
});

describe('a new name', () => {
  beforeEach(() => openFormFromProfile(EditProfileScreen));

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
    api.profileEdit.mockResolvedValueOnce(REFUSED); // the API, mocked here, shows the reason

    await userEvent.fill(field('Name'), 'Grace');
    await userEvent.click(button('Save'));
    await vi.waitFor(() => expect(api.profileEdit).toHaveBeenCalledOnce());

    await expectUnsavedName('Grace');
  });

  it('stays in the form if the cloud is out of reach', async () => {
    api.profileEdit.mockRejectedValueOnce(new Error('no network'));

    await userEvent.fill(field('Name'), 'Grace');
    await userEvent.click(button('Save'));
    await expectAndCloseAlert(GENERAL_ERROR);

    await expectUnsavedName('Grace');
  });

  async function expectUnsavedName(name: string) {
    await expect.element(button('Save')).toBeEnabled();
    await expect.element(field('Name')).toHaveValue(name);
    expect(openScreen()).toBe('Form');
    expect(getState().account.user.firstName).toBe('Ada');
  }
});

it('a name can be changed even if the account’s e-mail address has blanks around it', async () => {
  api.profileEdit.mockResolvedValue({ firstName: 'Grace' });
  dispatch(accountActions.updateProfile({ email: ' ada@example.com ' }));
  await openFormFromProfile(EditProfileScreen);

  await userEvent.fill(field('Name'), 'Grace');
  await userEvent.click(button('Save'));

  await expect.poll(openScreen).toBe('Profile');
  expect(api.profileEdit).toHaveBeenCalledExactlyOnceWith({ firstName: 'Grace' });
});
