import { beforeEach, describe, expect, it, vi } from 'vitest';
import { page } from 'vitest/browser';
import { accountActions } from '#/core/account/accountSlice';
import { isPhoneOffline } from '#/core/connectivity';
import { AuthRoute } from '#/core/navigation/routes';
import { dispatch, getState } from '#/core/store/storeAccess';
import { button } from '#/effects/testing/showScreens';
import { GENERAL_ERROR, REFUSED } from '../testing/failures';
import { closeAlerts, listAlerts, openWithoutLogin } from '../testing/signInScreens';

const api = vi.hoisted(() => ({ profileRequestConfirmationEmail: vi.fn(), profileGet: vi.fn() }));
vi.mock('#/communication/cloud/api/ApiProvider', () => ({ useApi: () => api }));
vi.mock('#/core/connectivity', () => ({ isPhoneOffline: vi.fn() }));

beforeEach(() => {
  vi.resetAllMocks();
  openWithoutLogin(AuthRoute.VERIFY);
});

describe('after a request for another confirmation e-mail', () => {
  it('the user is asked to open the e-mail', async () => {
    api.profileRequestConfirmationEmail.mockResolvedValue({ success: true });

    await requestEmail();

    expect(listAlerts()).toEqual(['Confirm your e-mail address']);
  });

  it('the screen adds no alert if the cloud refuses, because the API already shows one', async () => {
    api.profileRequestConfirmationEmail.mockResolvedValue(REFUSED); // the API, mocked here, shows no alert

    await requestEmail();

    expect(listAlerts()).toEqual([]);
  });

  it('an alert says that something went wrong if the cloud is out of reach', async () => {
    api.profileRequestConfirmationEmail.mockRejectedValue(new Error('no network'));

    await requestEmail();

    expect(listAlerts()).toEqual([GENERAL_ERROR]);
  });

  it('an alert says that the phone has no internet, if that is the cause', async () => {
    vi.mocked(isPhoneOffline).mockResolvedValue(true);
    api.profileRequestConfirmationEmail.mockRejectedValue(new Error('no network'));

    await requestEmail();

    expect(listAlerts()).toEqual(['No internet connection']);
  });

  async function requestEmail() {
    await button('Send e-mail again').click();
    await expect.poll(() => api.profileRequestConfirmationEmail.mock.calls.length).toBe(1);
    await expect.element(button('I have confirmed my e-mail')).not.toHaveAttribute('aria-busy', 'true');
  }
});

it('the user is told which address isn’t confirmed yet, and can continue once it is', async () => {
  const profile = { email: 'kim@tovra.example', isConfirmedEmail: false };
  dispatch(accountActions.setAccountToken('token'));

  api.profileGet.mockResolvedValue(profile);
  await button('I have confirmed my e-mail').click();
  await expect.element(page.getByText(/^kim@tovra.example has not been confirmed yet/)).toBeVisible();
  closeAlerts();

  api.profileGet.mockResolvedValue({ ...profile, isConfirmedEmail: true });
  await button('I have confirmed my e-mail').click();
  await expect.poll(() => getState().account.user.isConfirmedEmail).toBe(true);
  expect(listAlerts()).toEqual([]);
});
