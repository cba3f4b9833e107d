import { getAccountToken } from '#/core/account/accountSlice';
import { getState } from '#/core/store/storeAccess';

/** Returns a function that checks whether the same user is still logged in. */
export function rememberAccount(): () => boolean {
  const token = getAccountToken(getState());
  return () => token !== '' && getAccountToken(getState()) === token;
}
