import { onTestFinished, vi } from 'vitest';
import { accountActions, accountSlice } from '#/core/account/accountSlice';
import { RequestFailure } from '#/core/requests/request';
import { createTestStore } from '#/core/store/testing/createTestStore';
import { authService } from '../authService';
import { isRefusedLogin, noteRefusedLogin } from '../refusedLogin';

const refusal = new RequestFailure('Unauthorized', 'http://cloud/x', { status: 401, headers: {}, data: {} });

/** Starts a phone whose user is logged in, and a cloud that refuses the login until `cloudAcceptsLogin` is called. */
export function startPhoneWithRefusedLogin() {
  vi.useFakeTimers();
  const { dispatch } = createTestStore([accountSlice]);
  dispatch(accountActions.setAccountToken('account-token'));
  // The app requests the profile to check a login.
  const requestProfile = vi.spyOn(authService, 'profile').mockReset().mockRejectedValue(refusal);
  onTestFinished(async () => {
    dispatch(accountActions.logout()); // ends all checks
    await vi.runAllTimersAsync();
    vi.useRealTimers();
  });
  return {
    seconds: (count: number) => vi.advanceTimersByTimeAsync(count * 1000),
    /** The phone saves a change in the background, which the cloud refuses. */
    phoneSavesChange: () => noteRefusedLogin('account-token', refusal),
    cloudAcceptsLogin: () => void requestProfile.mockResolvedValue({}),
    cloudRefusesLogin: () => void requestProfile.mockRejectedValue(refusal),
    /** Whether the phone treats the login as over. */
    isLoginOver: () => isRefusedLogin('account-token'),
  };
}
