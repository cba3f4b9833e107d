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
  const accept = async () => ({ success: true });
  const refuse = async () => undefined; // the real API has already shown an alert
  const getNoAnswer = () => Promise.reject(new Error('no network'));

  it.each<[string, { respond: () => Promise<unknown>; isOffline?: boolean; alerts: string[] }]>([
    ['asks the user to open the e-mail', { respond: accept, alerts: ['Confirm your e-mail address'] }],
    ['shows no second alert if the cloud refuses the request', { respond: refuse, alerts: [] }],
    [
      'shows that something went wrong if the cloud is out of reach',
      { respond: getNoAnswer, alerts: ['Houston, we got a problem'] },
    ],
    [
      'shows that the phone has no internet, if that is the cause',
      { respond: getNoAnswer, isOffline: true, alerts: ['No internet connection'] },
    ],
  ])('%s', async (_, { respond, isOffline = false, alerts }) => {
    api.profileRequestConfirmationEmail.mockImplementation(respond);
    vi.mocked(isPhoneOffline).mockResolvedValue(isOffline);

    await button('Send e-mail again').click();

    await expect.poll(() => api.profileRequestConfirmationEmail).toHaveBeenCalledOnce();
    // The other button is busy until the request has ended.
    await expect.element(button('I have confirmed my e-mail')).not.toHaveAttribute('aria-busy', 'true');
    expect(listAlerts()).toEqual(alerts);
  });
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
