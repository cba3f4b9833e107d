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

/** Functions that the account sagas need from the layers above. */
export interface AccountServices {
  profile(token: string): Promise<Partial<UserProfile>>;
  updateProfile(
    token: string,
    fields: Pick<UserProfile, 'firstName' | 'lastName' | 'locale'>,
  ): Promise<unknown>;
  /** Returns the language that the app shows, or undefined if that isn't known yet. */
  currentLanguage(): string | undefined;
}

/** Keeps the stored profile up to date, as well as the user's language in the cloud. */
export function* accountSagas(services: AccountServices) {
  yield takeLatest(resendConfirmationEmailSignal, emailConfirmationSaga, services);
  yield takeEvery(accountActions.logout, clearCloudCache);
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

/** Clears the cached responses of the cloud, so that the next user can't see them. */
function* clearCloudCache() {
  yield put(cloudQueries.util.resetApiState());
}

/** Stores a profile if its e-mail address is confirmed, and if the same user is still logged in. */
function* storeConfirmedProfile(token: string, user: Partial<UserProfile>) {
  const currentToken: string = yield select(getAccountToken);
  if (user.isConfirmedEmail && currentToken === token) yield put(accountActions.updateProfile(user));
}
