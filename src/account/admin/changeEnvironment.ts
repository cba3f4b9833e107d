import { type EnvironmentType, storeEnv } from '#/core/environment';
import { handleLogout, logOutLocally } from '../profile/handleLogout';

/**
 * Logs the user out, then switches the app to the cloud of another environment. The order matters, because requests
 * always go to the cloud of the stored environment, and the old account's token is only valid in the old cloud.
 */
export async function changeEnvironment(name: EnvironmentType): Promise<void> {
  const { pushTokenDeletion } = await handleLogout();
  await pushTokenDeletion;
  // The user may have logged in to the old cloud again in the meantime. Unsaved changes must not reach the new cloud.
  logOutLocally({ discardsHome: true });
  await storeEnv(name);
}
