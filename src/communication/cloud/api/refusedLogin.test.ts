/*
 * Runs the background checks of a refused login on fake timers, against a stubbed profile request.
 * Each test reports a refusal through `noteRefusedLogin`, moves the clock by whole check intervals
 * and then reads the verdict from `isRefusedLogin`. The token under check and the verdict outlive
 * a test, so each test must end its checks before the next one starts.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { accountActions, accountSlice } from '#/core/account/accountSlice';
import { createRefusal } from '#/core/requests/testing/createRefusal';
import { dispatch } from '#/core/store/storeAccess';
import { createTestStore } from '#/core/store/testing/createTestStore';
import { authService } from './authService';
import { isRefusedLogin, noteRefusedLogin } from './refusedLogin';

// During its updates, the cloud may refuse valid logins. So the phone checks a refused login five times before it believes
// the cloud.

const CHECK_INTERVAL = 12_000;
const refusal = createRefusal(401);
/** The request that checks a login. */
const requestProfile = vi.spyOn(authService, 'profile');

describe('a login that the cloud refuses while the phone saves a change', () => {
  beforeEach(() => {
    vi.useFakeTimers();
    createTestStore([accountSlice]);
    // The token must be stored, because a check ends without a verdict once another token, or
    // none, is logged in.
    dispatch(accountActions.setAccountToken('account-token'));
    requestProfile.mockReset().mockRejectedValue(refusal);
  });
  afterEach(async () => {
    dispatch(accountActions.logout()); // ends all checks
    // Lets a pending pause run out, so that the check notices the logout and frees the token.
    // Otherwise the next test's `noteRefusedLogin` would return early for the same token.
    await vi.runAllTimersAsync();
    vi.useRealTimers();
  });

  it('is over after five checks', async () => {
    noteRefusedLogin('account-token', refusal);

    // Each check follows a pause, so at 59,999 ms only four have run. The fifth comes at 60,000
    // ms.
    await vi.advanceTimersByTimeAsync(5 * CHECK_INTERVAL - 1);
    expect(isRefusedLogin('account-token')).toBe(false);

    await vi.advanceTimersByTimeAsync(1);
    expect(isRefusedLogin('account-token')).toBe(true);
  });

  it.each([
    ['the second', { refusedBefore: 1 }],
    ['the last', { refusedBefore: 4 }],
  ])('goes on if the cloud accepts it only in %s check', async (_, { refusedBefore }) => {
    noteRefusedLogin('account-token', refusal);
    await vi.advanceTimersByTimeAsync(refusedBefore * CHECK_INTERVAL);

    // Accepts a single check. Later ones would be refused again, so the test also shows that one
    // success ends the series.
    requestProfile.mockResolvedValueOnce({});
    await vi.advanceTimersByTimeAsync(10 * CHECK_INTERVAL);

    expect(isRefusedLogin('account-token')).toBe(false);
  });

  it('is checked again if the cloud refuses it again later', async () => {
    noteRefusedLogin('account-token', refusal);
    requestProfile.mockResolvedValue({});
    // The first check succeeds here and ends the series, so the next refusal starts a new one with
    // five checks.
    await vi.advanceTimersByTimeAsync(CHECK_INTERVAL);

    requestProfile.mockRejectedValue(refusal);
    noteRefusedLogin('account-token', refusal);
    await vi.advanceTimersByTimeAsync(5 * CHECK_INTERVAL);

    expect(isRefusedLogin('account-token')).toBe(true);
  });
});
