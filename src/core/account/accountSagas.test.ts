import { beforeEach, describe, expect, it, vi } from 'vitest';
import { dispatch, getState } from '../store/storeAccess';
import { createTestStore } from '../store/testing/createTestStore';
import { type AccountServices, accountSagas } from './accountSagas';
import { accountActions, accountSlice, resendConfirmationEmailSignal } from './accountSlice';

const ada = { id: 'ada', firstName: 'Ada', lastName: 'L', locale: 'de', isConfirmedEmail: true };
const unconfirmedAda = { ...ada, isConfirmedEmail: false };
const nobody = { isConfirmedEmail: false };

/** Requests a profile from the cloud. */
const requestProfile = vi.fn<AccountServices['profile']>();
const updateProfile = vi.fn<AccountServices['updateProfile']>();
beforeEach(() => {
  requestProfile.mockReset().mockResolvedValue(ada);
  updateProfile.mockReset();
});

describe('when the app starts', () => {
  it('the profile is requested once, and stored', async () => {
    await startApp({ token: 'ada-token' });
    expect(requestProfile).toHaveBeenCalledExactlyOnceWith('ada-token');
    expect(getState().account.user).toEqual(ada);
  });

  it('the app’s language is sent to the cloud if the profile has another one', async () => {
    requestProfile.mockResolvedValue({ ...ada, locale: 'en' });
    await startApp({ token: 'ada-token' });
    const changed = { firstName: 'Ada', lastName: 'L', locale: 'de' };
    expect(updateProfile).toHaveBeenCalledExactlyOnceWith('ada-token', changed);
    // The stored profile is still the one that the cloud has sent.
    expect(getState().account.user.locale).toBe('en');
  });

  it('nothing is requested if nobody is logged in', async () => {
    await startApp({ token: '' });
    expect(requestProfile).not.toHaveBeenCalled();
  });
});

describe('a profile whose e-mail address isn’t confirmed yet', () => {
  beforeEach(async () => {
    requestProfile.mockResolvedValue(unconfirmedAda);
    await startApp({ token: 'ada-token' });
  });

  it('is not stored', () => {
    expect(getState().account.user).toEqual(nobody);
  });

  it('is stored at the first check after the confirmation, even if an earlier one has failed', async () => {
    requestProfile.mockRejectedValueOnce(new Error('Network Error')).mockResolvedValueOnce(ada);

    dispatch(resendConfirmationEmailSignal());
    await untilSettled();
    expect(getState().account.user).toEqual(nobody);

    dispatch(resendConfirmationEmailSignal());
    await untilSettled();
    expect(getState().account.user).toEqual(ada);
  });
});

describe('a late answer with a profile', () => {
  let answer: () => void;
  beforeEach(async () => {
    const held = new Promise<typeof ada>((resolve) => {
      answer = () => resolve(ada);
    });
    requestProfile.mockReturnValueOnce(held);
    await startApp({ token: 'ada-token' });
  });

  it('is ignored after a logout', async () => {
    dispatch(accountActions.logout());
    answer();
    await untilSettled();
    expect(getState().account.user).toEqual(nobody);
  });

  it('is ignored after the login of another user', async () => {
    const kim = { ...ada, id: 'kim' };
    requestProfile.mockResolvedValueOnce(kim);
    dispatch(accountActions.setAccount({ ...getState().account, accountToken: 'kim-token' }));
    await untilSettled();
    answer();
    await untilSettled();
    expect(getState().account.user).toEqual(kim);
  });
});

async function startApp({ token }: { token: string }) {
  const store = createTestStore([accountSlice]);
  dispatch(accountActions.setAccountToken(token));
  store.runSaga(accountSagas, { profile: requestProfile, updateProfile, currentLanguage: () => 'de' });
  await untilSettled();
}

async function untilSettled() {
  await new Promise((resolve) => setTimeout(resolve));
}
