import { getAccountToken } from '#/core/account/accountSlice';
import { getState } from '#/core/store/storeAccess';

/** Answers a question to ask later: is the same user still logged in? */
export function rememberAccount(): () => boolean {
  const token = getAccountToken(getState());
  return () => token !== '' && getAccountToken(getState()) === token;
}
