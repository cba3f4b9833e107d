import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { accountActions, accountSlice } from '#/core/account/accountSlice';
import { RequestFailure } from '#/core/requests/request';
import { dispatch } from '#/core/store/storeAccess';
import { createTestStore } from '#/core/store/testing/createTestStore';
import { authService } from './authService';
import { isRefusedLogin, noteRefusedLogin } from './refusedLogin';

// During its updates, the cloud may refuse valid logins. So the phone checks a refused login every twelve seconds, five
// times in all, before it believes the cloud.

const refusal = new RequestFailure('Unauthorized', 'http://cloud/x', { status: 401, headers: {}, data: {} });
/** The request that checks a login. */
const requestProfile = vi.spyOn(authService, 'profile');

describe('a login that the cloud refuses while the phone saves a change', () => {
  beforeEach(() => {
    vi.useFakeTimers();
    createTestStore([accountSlice]);
    dispatch(accountActions.setAccountToken('account-token'));
    requestProfile.mockReset().mockRejectedValue(refusal);
    noteRefusedLogin('account-token', refusal);
  });
  afterEach(async () => {
    dispatch(accountActions.logout()); // ends all checks
    await vi.runAllTimersAsync();
    vi.useRealTimers();
  });

  it('is over after a minute', async () => {
    await vi.advanceTimersByTimeAsync(59_000);
    expect(isRefusedLogin('account-token')).toBe(false);

    await vi.advanceTimersByTimeAsync(1_000);
    expect(isRefusedLogin('account-token')).toBe(true);
  });

  it('is not over for a later login that gets the same token', async () => {
    await vi.advanceTimersByTimeAsync(60_000);
    expect(isRefusedLogin('account-token')).toBe(true);

    dispatch(accountActions.logout());
    dispatch(accountActions.setAccountToken('account-token'));

    expect(isRefusedLogin('account-token')).toBe(false);
  });

  it('goes on if the cloud accepts it again within that minute', async () => {
    await vi.advanceTimersByTimeAsync(59_000); // the last check is after 60 seconds
    requestProfile.mockResolvedValue({});
    await vi.advanceTimersByTimeAsync(60_000);

    expect(isRefusedLogin('account-token')).toBe(false);
  });

  it('goes on even if the cloud accepts it only for twelve seconds of that minute', async () => {
    await vi.advanceTimersByTimeAsync(20_000); // the first check was after 12 seconds
    requestProfile.mockResolvedValue({});
    await vi.advanceTimersByTimeAsync(12_000); // the second check was after 24 seconds
    requestProfile.mockRejectedValue(refusal);
    await vi.advanceTimersByTimeAsync(60_000);

    expect(isRefusedLogin('account-token')).toBe(false);
  });

  it('is checked again if the cloud refuses it again later', async () => {
    requestProfile.mockResolvedValue({});
    await vi.advanceTimersByTimeAsync(60_000);

    requestProfile.mockRejectedValue(refusal);
    noteRefusedLogin('account-token', refusal);
    await vi.advanceTimersByTimeAsync(60_000);

    expect(isRefusedLogin('account-token')).toBe(true);
  });
});
