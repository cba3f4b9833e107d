import { beforeEach, describe, expect, it, vi } from 'vitest';
import { dispatch, getState } from '../store/storeAccess';
import { createTestStore } from '../store/testing/createTestStore';
import { createDeferred } from '../testing/createDeferred';
import { untilIdle } from '../testing/untilIdle';
import { type AccountServices, accountSagas } from './accountSagas';
import { accountActions, accountSlice, resendConfirmationEmailSignal } from './accountSlice';

const ada = { id: 'ada', firstName: 'Ada', lastName: 'L', locale: 'de', isConfirmedEmail: true };
/** What the app stores while it has no profile. */
const noProfile = { isConfirmedEmail: false };

/** Requests a profile from the cloud. */
const requestProfile = vi.fn<AccountServices['profile']>();
/** Changes a profile in the cloud. */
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

  it('a profile in another language than the app is stored as it is, and the cloud gets the app’s language', async () => {
    requestProfile.mockResolvedValue({ ...ada, locale: 'en' });
    await startApp({ token: 'ada-token', language: 'de' });
    expect(updateProfile).toHaveBeenCalledExactlyOnceWith('ada-token', {
      firstName: 'Ada',
      lastName: 'L',
      locale: 'de',
    });
    expect(getState().account.user.locale).toBe('en');
  });

  it('nothing is requested if nobody is logged in', async () => {
    await startApp({ token: '' });
    expect(requestProfile).not.toHaveBeenCalled();
  });
});

describe('a profile whose e-mail address isn’t confirmed yet', () => {
  beforeEach(async () => {
    requestProfile.mockResolvedValue({ ...ada, isConfirmedEmail: false });
    await startApp({ token: 'ada-token' });
  });

  it('is not stored', () => {
    expect(getState().account.user).toEqual(noProfile);
  });

  async function requestProfileAgain() {
    dispatch(resendConfirmationEmailSignal()); // only requests the profile, despite its name
    await untilIdle();
  }

  it('is stored once it is confirmed, even if an earlier request has failed', async () => {
    requestProfile.mockRejectedValueOnce(new Error('Network Error'));
    await requestProfileAgain();
    expect(getState().account.user).toEqual(noProfile);

    requestProfile.mockResolvedValueOnce(ada);
    await requestProfileAgain();
    expect(getState().account.user).toEqual(ada);
  });
});

describe('a profile that arrives late', () => {
  let deliverProfile: () => void;
  beforeEach(async () => {
    const response = createDeferred<typeof ada>();
    deliverProfile = () => response.resolve(ada);
    requestProfile.mockReturnValueOnce(response.promise);
    await startApp({ token: 'ada-token' });
  });

  it('is ignored after a logout', async () => {
    dispatch(accountActions.logout());
    deliverProfile();
    await untilIdle();
    expect(getState().account.user).toEqual(noProfile);
  });

  it('is ignored after the login of another user', async () => {
    const kim = { ...ada, id: 'kim' };
    requestProfile.mockResolvedValueOnce(kim);
    dispatch(accountActions.setAccount({ ...getState().account, accountToken: 'kim-token' }));
    await untilIdle();

    deliverProfile();
    await untilIdle();

    expect(getState().account.user).toEqual(kim);
  });
});

async function startApp({ token, language = ada.locale }: { token: string; language?: string }) {
  const store = createTestStore([accountSlice]);
  dispatch(accountActions.setAccountToken(token));
  store.runSaga(accountSagas, { profile: requestProfile, updateProfile, currentLanguage: () => language });
  await untilIdle();
}
