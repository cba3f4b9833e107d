import { getAccountToken } from '#/core/account/accountSlice';
import { type EnvironmentType, storeEnv } from '#/core/environment';
import { getState } from '#/core/store/storeAccess';
import { handleLogout, leaveAccount } from '../profile/handleLogout';

/**
 * Moves the app to the servers of another environment. Every call reads the stored name, so nothing
 * may be left to say in the old account's name when that changes: its token is for its own cloud.
 */
export async function changeEnvironment(name: EnvironmentType): Promise<void> {
  const { farewell } = await handleLogout();
  await farewell;
  // Who has logged in again meanwhile did so in the old cloud.
  if (getAccountToken(getState())) leaveAccount();
  await storeEnv(name);
}
