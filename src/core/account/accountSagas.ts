import { call, fork, put, select, takeEvery, takeLatest } from 'redux-saga/effects';
import { logS } from '../logging/log';
import { cloudQueries } from '../requests/cloudQueries';
import { describeFailure } from '../requests/request';
import { runNowAndOnEach } from '../store/runNowAndOnEach';
import {
  accountActions,
  getAccountToken,
  resendConfirmationEmailSignal,
  type UserProfile,
} from './accountSlice';

/** What the account's background tasks need from the layers above. */
export interface AccountServices {
  profile(token: string): Promise<Partial<UserProfile>>;
  updateProfile(
    token: string,
    fields: Pick<UserProfile, 'firstName' | 'lastName' | 'locale'>,
  ): Promise<unknown>;
  /** The language that the app shows now, if it has one yet. */
  currentLanguage(): string | undefined;
}

/** Keeps the stored profile and the language that the cloud knows of the user up to date. */
export function* accountSagas(services: AccountServices) {
  yield takeLatest(resendConfirmationEmailSignal, emailConfirmationSaga, services);
  yield takeEvery(accountActions.logout, forgetCloudAnswers);
  yield fork(runNowAndOnEach, accountActions.setAccount, () => accountUpdatesSaga(services));
}

function* accountUpdatesSaga({ profile, updateProfile, currentLanguage }: AccountServices) {
  const token: string = yield select(getAccountToken);
  if (!token) return;
  try {
    const user: Partial<UserProfile> = yield call(profile, token);
    yield call(storeConfirmedProfile, token, user);
    const locale = currentLanguage();
    if (locale && locale !== user.locale) {
      yield call(updateProfile, token, { firstName: user.firstName, lastName: user.lastName, locale });
    }
  } catch (error) {
    logS('accountUpdatesSaga', 'error account update', describeFailure(error).message);
  }
}

function* emailConfirmationSaga({ profile }: AccountServices) {
  const token: string = yield select(getAccountToken);
  try {
    const user: Partial<UserProfile> = yield call(profile, token);
    yield call(storeConfirmedProfile, token, user);
  } catch (error) {
    logS('emailConfirmationSaga', 'emailConfirmation update', describeFailure(error).message);
  }
}

/** The next user must not see what the cloud told this one. */
function* forgetCloudAnswers() {
  yield put(cloudQueries.util.resetApiState());
}

/** An answer that comes after a logout belongs to nobody. */
function* storeConfirmedProfile(token: string, user: Partial<UserProfile>) {
  const currentToken: string = yield select(getAccountToken);
  if (user.isConfirmedEmail && currentToken === token) yield put(accountActions.updateProfile(user));
}
