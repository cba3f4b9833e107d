import { create } from 'zustand';
import { RequestFailure } from '#/core/requests/request';
import { sleep } from '#/core/time';
import { i18n } from '#/i18n/i18n';
import type { AlertRequest } from '#/ui/alerts/AlertProvider';
import { connectionTimes } from '../../connectionTimes';
import { authService } from './authService';

/** The account's token that the cloud no longer accepts, since its password was changed or it was deleted. */
export const useRefusedLogin = create<{ token: string }>()(() => ({ token: '' }));

export const isRefusedLogin = (token: string): boolean =>
  token !== '' && useRefusedLogin.getState().token === token;

const isRefusal = (failure: unknown): boolean =>
  failure instanceof RequestFailure && failure.answer?.status === 401;

let question: { token: string; answer: Promise<boolean> } | undefined;

async function askAgain(token: string): Promise<boolean> {
  await sleep(connectionTimes.refusedLogin);
  const isVoid = await authService.profile(token).then(() => false, isRefusal);
  if (isVoid) useRefusedLogin.setState({ token });
  return isVoid;
}

/** Whether the login is over: a cloud that is being renewed may refuse a good one for a moment. */
export function isRefusedAgain(token: string): Promise<boolean> {
  if (isRefusedLogin(token)) return Promise.resolve(true);
  if (question?.token === token) return question.answer;
  const answer = askAgain(token).finally(() => {
    if (question?.answer === answer) question = undefined;
  });
  question = { token, answer };
  return answer;
}

/** For what runs in the background: it ends there, and the user is told as soon as there is a screen. */
export function noteRefusedLogin(token: string, failure: unknown): void {
  if (isRefusal(failure)) void isRefusedAgain(token);
}

export interface LoginSurroundings {
  /** The token that the calls are made with, "" while nobody is logged in. */
  boundToken: string;
  /** The account's token of this moment. */
  readAccountToken(): string;
  show(alert: AlertRequest): void;
  handleLogout(): void;
}

let toldToken = '';

/** Tells it once, however many requests are refused, and then ends the login. */
export function tellRefusedLogin({
  boundToken,
  readAccountToken,
  show,
  handleLogout,
}: LoginSurroundings): void {
  if (toldToken === boundToken) return;
  toldToken = boundToken;
  useRefusedLogin.setState({ token: boundToken });
  show({
    title: i18n.t('error:passwordChanged:title'),
    message: i18n.t('error:passwordChanged:message'),
    onPress: () => {
      if (readAccountToken() === boundToken) handleLogout();
    },
  });
}
