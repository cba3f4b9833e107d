import { beforeEach, describe, expect, it, vi } from 'vitest';
import { page } from 'vitest/browser';
import { button } from '#/control/testing/showScreens';
import { accountActions } from '#/core/account/accountSlice';
import { isPhoneOffline } from '#/core/connectivity';
import { AuthRoute } from '#/core/navigation/routes';
import { dispatch, getState } from '#/core/store/storeAccess';
import { listAlerts, openWithoutLogin } from '../testing/signInScreens';

const api = vi.hoisted(() => ({ profileRequestConfirmationEmail: vi.fn(), profileGet: vi.fn() }));
vi.mock('#/communication/cloud/api/ApiProvider', () => ({ useApi: () => api }));
vi.mock('#/core/connectivity', () => ({ isPhoneOffline: vi.fn() }));

beforeEach(() => {
  vi.resetAllMocks();
  openWithoutLogin(AuthRoute.VERIFY);
});

const noNetwork = () => Promise.reject(new Error('no network'));
it.each<[string, { response(): Promise<unknown>; isOffline?: boolean; alerts: string[] }]>([
  [
    'asks the user to open the e-mail',
    { response: async () => ({ success: true }), alerts: ['Confirm your e-mail address'] },
  ],
  [
    'shows that something went wrong if the cloud is out of reach',
    { response: noNetwork, alerts: ['Houston, we got a problem'] },
  ],
  [
    'shows that the phone has no internet, if that is the cause',
    { response: noNetwork, isOffline: true, alerts: ['No internet connection'] },
  ],
  // If the cloud refuses a request, the API shows an alert and returns nothing.
  ['shows no second alert if the API has already shown one', { response: async () => undefined, alerts: [] }],
])('the button "Send e-mail again" %s', async (_, { response, isOffline = false, alerts }) => {
  api.profileRequestConfirmationEmail.mockImplementation(response);
  vi.mocked(isPhoneOffline).mockResolvedValue(isOffline);

  await button('Send e-mail again').click();

  await expect.poll(() => api.profileRequestConfirmationEmail.mock.calls.length).toBe(1);
  // The other button is busy until the request has ended.
  await expect.element(button('I have confirmed my e-mail')).not.toHaveAttribute('aria-busy', 'true');
  expect(listAlerts()).toEqual(alerts);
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
