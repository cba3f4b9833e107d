import { expect, it, vi } from 'vitest';
import { createTestStore } from '../store/testing/createTestStore';
import { accountSagas } from './accountSagas';
import {
  accountActions,
  accountSlice,
  resendConfirmationEmailSignal,
  type UserProfile,
} from './accountSlice';

/** Starts the account sagas with a cloud that returns `answers`, one after the other. */
function startWith(token: string, answers: (UserProfile | Error | Promise<UserProfile>)[]) {
  const store = createTestStore([accountSlice]);
  if (token) store.dispatch(accountActions.setAccountToken(token));
  const profile = vi.fn(async () => {
    const answer = answers.shift();
    if (!answer || answer instanceof Error) throw answer;
    return answer;
  });
  const updateProfile = vi.fn(async () => {});
  store.runSaga(accountSagas, { profile, updateProfile, currentLanguage: () => 'de' });
  return { store, profile, updateProfile, user: () => store.getState().account.user };
}

const confirmed = { id: 'u', firstName: 'Ada', lastName: 'L', locale: 'de', isConfirmedEmail: true };
const settle = () => new Promise((resolve) => setTimeout(resolve));

it('refreshes a confirmed profile once at the start, and sends a changed language to the cloud', async () => {
  const { profile, updateProfile, user } = startWith('t', [{ ...confirmed, locale: 'en' }]);
  await settle();
  expect(profile.mock.calls).toEqual([['t']]);
  expect(updateProfile.mock.calls).toEqual([['t', { firstName: 'Ada', lastName: 'L', locale: 'de' }]]);
  expect(user().locale).toBe('en');
});

it('stores no profile until the cloud reports the e-mail address as confirmed', async () => {
  const { store, user } = startWith('t', [
    { ...confirmed, isConfirmedEmail: false },
    new Error('gone'),
    confirmed,
  ]);
  await settle();
  expect(user()).toEqual({ isConfirmedEmail: false });
  for (const expected of [{ isConfirmedEmail: false }, confirmed]) {
    store.dispatch(resendConfirmationEmailSignal());
    await settle();
    expect(user()).toEqual(expected);
  }
});

it('requests nothing without a login, and ignores an answer that arrives after a logout or a change of account', async () => {
  expect(startWith('', []).profile).not.toHaveBeenCalled();

  let answer = (_: UserProfile) => {};
  const slow = new Promise<UserProfile>((resolve) => {
    answer = resolve;
  });
  const { store, user } = startWith('old', [slow, { ...confirmed, id: 'new' }]);
  store.dispatch(accountActions.setAccount({ ...store.getState().account, accountToken: 'new' }));
  answer(confirmed);
  await settle();
  expect(user().id).toBe('new');

  const leaving = startWith('t', [slow]);
  leaving.store.dispatch(accountActions.logout());
  await settle();
  expect(leaving.user()).toEqual({ isConfirmedEmail: false });
});
