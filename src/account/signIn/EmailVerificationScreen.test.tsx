import { beforeEach, describe, expect, it, vi } from 'vitest';
import { page } from 'vitest/browser';
import { accountActions } from '#/core/account/accountSlice';
import { isPhoneOffline } from '#/core/connectivity';
import { AuthRoute } from '#/core/navigation/routes';
import { dispatch, getState } from '#/core/store/storeAccess';
import { button } from '#/ui/testing/button';
import { listAlerts, openWithoutLogin } from '../testing/signInScreens';

const api = vi.hoisted(() => ({ profileRequestConfirmationEmail: vi.fn(), profileGet: vi.fn() }));
vi.mock('#/communication/cloud/api/ApiProvider', () => ({ useApi: () => api }));
vi.mock('#/core/connectivity', () => ({ isPhoneOffline: vi.fn() }));

beforeEach(() => {
  vi.resetAllMocks();
  openWithoutLogin(AuthRoute.VERIFY);
});

describe('the button "Send e-mail again"', () => {
  it.each([
    [
      'asks the user to open the e-mail',
      { response: { success: true }, alerts: ['Confirm your e-mail address'] },
    ],
    // The real API has already shown an alert.
    ['shows no second alert if the cloud refuses the request', { response: undefined, alerts: [] }],
  ])('%s', async (_, { response, alerts }) => {
    api.profileRequestConfirmationEmail.mockResolvedValue(response);

    await sendAgain();

    expect(listAlerts()).toEqual(alerts);
  });

  it.each([
    [
      'that something went wrong if the cloud is out of reach',
      { isOffline: false, alerts: ['Houston, we got a problem'] },
    ],
    [
      'that the phone has no internet, if that is the cause',
      { isOffline: true, alerts: ['No internet connection'] },
    ],
  ])('shows %s', async (_, { isOffline, alerts }) => {
    api.profileRequestConfirmationEmail.mockRejectedValue(new Error('no network'));
    vi.mocked(isPhoneOffline).mockResolvedValue(isOffline);

    await sendAgain();

    expect(listAlerts()).toEqual(alerts);
  });

  /** Presses the button, and waits until the request has ended. */
  async function sendAgain() {
    await button('Send e-mail again').click();
    await expect.poll(() => api.profileRequestConfirmationEmail).toHaveBeenCalledOnce();
    // The other button is busy until then.
    await expect.element(button('I have confirmed my e-mail')).not.toHaveAttribute('aria-busy', 'true');
  }
});

describe('the button "I have confirmed my e-mail"', () => {
  beforeEach(() => void dispatch(accountActions.setAccountToken('token')));

  it('says which address isn’t confirmed yet', async () => {
    api.profileGet.mockResolvedValue({ email: 'kim@tovra.example', isConfirmedEmail: false });

    await button('I have confirmed my e-mail').click();

    await expect.element(page.getByText(/^kim@tovra.example has not been confirmed yet/)).toBeVisible();
  });

  it('lets the user continue with a confirmed address', async () => {
    api.profileGet.mockResolvedValue({ email: 'kim@tovra.example', isConfirmedEmail: true });

    await button('I have confirmed my e-mail').click();

    await expect.poll(() => getState().account.user.isConfirmedEmail).toBe(true);
    expect(listAlerts()).toEqual([]);
  });
});
