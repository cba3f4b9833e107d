import { create } from 'zustand';
import { getAccountToken } from '#/core/account/accountSlice';
import { RequestFailure } from '#/core/requests/request';
import { getState, subscribeToStore } from '#/core/store/storeAccess';
import { sleep } from '#/core/time';
import { i18n } from '#/i18n/i18n';
import type { AlertRequest } from '#/ui/alerts/AlertProvider';
import { connectionTimeouts } from '../../connectionTimeouts';
import { authService } from './authService';

interface RefusedLogin {
  /** The account's token, if the cloud refuses it because the password was changed or the account was deleted. */
  token: string;
  isUserInformed: boolean;
}

const none: RefusedLogin = { token: '', isUserInformed: false };
export const useRefusedLogin = create<RefusedLogin>()(() => none);

export const isRefusedLogin = (token: string): boolean =>
  token !== '' && useRefusedLogin.getState().token === token;

const isRefusal = (failure: unknown): boolean =>
  failure instanceof RequestFailure && failure.answer?.status === 401;

const isLoggedInWith = (token: string): boolean => getAccountToken(getState()) === token;

/** Stores a refused token until the user logs out. A later login may get the same token, and must not be refused. */
function remember(token: string): void {
  if (!isLoggedInWith(token) || isRefusedLogin(token)) return;
  useRefusedLogin.setState({ token });
  const stop = subscribeToStore(() => {
    if (isLoggedInWith(token)) return;
    stop();
    useRefusedLogin.setState(none);
  });
}

/** Whether the login is over: the user has logged out since, or the cloud refuses the token in all further checks. */
async function hasLoginEnded(token: string, times: number, pause: number): Promise<boolean> {
  for (let asked = 0; asked < times; asked++) {
    await sleep(pause);
    if (!isLoggedInWith(token)) return true;
    if (!(await authService.profile(token).then(() => false, isRefusal))) return false;
  }
  remember(token);
  return true;
}

let runningCheck: { token: string; answer: Promise<boolean> } | undefined;

/**
 * Checks a refused login again, because the cloud may refuse valid logins during its updates. Resolves to whether the
 * login is over.
 */
export function recheckRefusal(token: string): Promise<boolean> {
  if (isRefusedLogin(token)) return Promise.resolve(true);
  if (runningCheck?.token === token) return runningCheck.answer;
  const answer = hasLoginEnded(token, 1, connectionTimeouts.refusedLogin).finally(() => {
    if (runningCheck?.answer === answer) runningCheck = undefined;
  });
  runningCheck = { token, answer };
  return answer;
}

/** Call this if a request has failed that the user was waiting for. A refused login is then checked once more. */
export function noteRefusedCall(token: string, failure: unknown): void {
  if (isRefusal(failure)) void recheckRefusal(token);
}

/** The checks of a refused login take a minute in all. Updates of the cloud hardly ever take longer. */
const BACKGROUND_CHECKS = 5;

let tokenInBackgroundCheck = '';

/**
 * Call this if a request in the background has failed. If the cloud has refused the login, the login is checked several
 * times. If the cloud keeps refusing it, the background tasks stop, and the user is informed when the app is open.
 */
export function noteRefusedLogin(token: string, failure: unknown): void {
  if (!isRefusal(failure) || tokenInBackgroundCheck === token) return;
  tokenInBackgroundCheck = token;
  void hasLoginEnded(token, BACKGROUND_CHECKS, connectionTimeouts.refusedInBackground).then(() => {
    tokenInBackgroundCheck = '';
  });
}

export interface LoginContext {
  /** The token for all calls, or "" while nobody is logged in. */
  boundToken: string;
  readAccountToken(): string;
  show(alert: AlertRequest): void;
  handleLogout(): void;
}

/**
 * Informs the user that the login has expired, and logs out when they confirm. The alert is shown only once, however
 * many requests are refused.
 */
export function showLoginExpired({ boundToken, readAccountToken, show, handleLogout }: LoginContext): void {
  if (useRefusedLogin.getState().isUserInformed) return;
  useRefusedLogin.setState({ isUserInformed: true });
  show({
    title: i18n.t('error:passwordChanged:title'),
    message: i18n.t('error:passwordChanged:message'),
    onPress: () => {
      if (readAccountToken() === boundToken) handleLogout();
    },
  });
}
