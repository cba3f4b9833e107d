import { create } from 'zustand';
import { getAccountToken } from '#/core/account/accountSlice';
import { RequestFailure } from '#/core/requests/request';
import { getState, subscribeToStore } from '#/core/store/storeAccess';
import { sleep } from '#/core/time';
import { i18n } from '#/i18n/i18n';
import type { AlertRequest } from '#/ui/alerts/AlertProvider';
import { connectionTimes } from '../../connectionTimes';
import { authService } from './authService';

interface RefusedLogin {
  /** The account's token that the cloud no longer accepts, since its password was changed or it was deleted. */
  token: string;
  /** The user knows. */
  isTold: boolean;
}

const none: RefusedLogin = { token: '', isTold: false };
export const useRefusedLogin = create<RefusedLogin>()(() => none);

export const isRefusedLogin = (token: string): boolean =>
  token !== '' && useRefusedLogin.getState().token === token;

const isRefusal = (failure: unknown): boolean =>
  failure instanceof RequestFailure && failure.answer?.status === 401;

const isLoggedInWith = (token: string): boolean => getAccountToken(getState()) === token;

/** For as long as the login lasts: the cloud may give the same token again. */
function remember(token: string): void {
  if (!isLoggedInWith(token) || isRefusedLogin(token)) return;
  useRefusedLogin.setState({ token });
  const stop = subscribeToStore(() => {
    if (isLoggedInWith(token)) return;
    stop();
    useRefusedLogin.setState(none);
  });
}

/** Whether the login is over: by then the user has left, or the cloud refuses it each time that it is asked again. */
async function isOver(token: string, times: number, pause: number): Promise<boolean> {
  for (let asked = 0; asked < times; asked++) {
    await sleep(pause);
    if (!isLoggedInWith(token)) return true;
    if (!(await authService.profile(token).then(() => false, isRefusal))) return false;
  }
  remember(token);
  return true;
}

let question: { token: string; answer: Promise<boolean> } | undefined;

/** Asks for a user who waits. A cloud that is being renewed may refuse a good login for a moment. */
export function isRefusedAgain(token: string): Promise<boolean> {
  if (isRefusedLogin(token)) return Promise.resolve(true);
  if (question?.token === token) return question.answer;
  const answer = isOver(token, 1, connectionTimes.refusedLogin).finally(() => {
    if (question?.answer === answer) question = undefined;
  });
  question = { token, answer };
  return answer;
}

/** For a call that its user waits for, and that fails anyhow. */
export function noteRefusedCall(token: string, failure: unknown): void {
  if (isRefusal(failure)) void isRefusedAgain(token);
}

/** Some clouds are renewed for longer than that, but hardly for a minute. */
const QUESTIONS_IN_BACKGROUND = 5;

let doubted = '';

/** For what runs in the background: it ends there, and the user is told as soon as there is a screen. */
export function noteRefusedLogin(token: string, failure: unknown): void {
  if (!isRefusal(failure) || doubted === token) return;
  doubted = token;
  void isOver(token, QUESTIONS_IN_BACKGROUND, connectionTimes.refusedInBackground).then(() => {
    doubted = '';
  });
}

export interface LoginSurroundings {
  /** The token that the calls are made with, "" while nobody is logged in. */
  boundToken: string;
  /** The account's token of this moment. */
  readAccountToken(): string;
  show(alert: AlertRequest): void;
  handleLogout(): void;
}

/** Tells it once, however many requests are refused, and then ends the login. */
export function tellRefusedLogin({
  boundToken,
  readAccountToken,
  show,
  handleLogout,
}: LoginSurroundings): void {
  if (useRefusedLogin.getState().isTold) return;
  useRefusedLogin.setState({ isTold: true });
  show({
    title: i18n.t('error:passwordChanged:title'),
    message: i18n.t('error:passwordChanged:message'),
    onPress: () => {
      if (readAccountToken() === boundToken) handleLogout();
    },
  });
}
