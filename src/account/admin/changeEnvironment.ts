import { type EnvironmentType, storeEnv } from '#/core/environment';
import { handleLogout, leaveAccount } from '../profile/handleLogout';

/**
 * Moves the app to the servers of another environment. Every call reads the stored name, so nothing
 * may be left to say in the old account's name when that changes: its token is for its own cloud.
 */
export async function changeEnvironment(name: EnvironmentType): Promise<void> {
  const { farewell } = await handleLogout();
  await farewell;
  // Who has logged in again meanwhile did so in the old cloud. And what that has yet to take, the new one must not get.
  leaveAccount({ isAccountGone: true });
  await storeEnv(name);
}
