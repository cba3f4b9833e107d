import { copyFile, mkdir } from 'node:fs/promises';
import { join } from 'node:path';
import { openIncoming } from '../phone/durableFiles.ts';
import { openKeyValueFiles } from '../phone/keyValueFiles.ts';
import type { Cloud } from '../simulated-home/cloud/cloud.ts';
import { createCaller } from '../simulated-home/testing/createCaller.ts';

/**
 * Stores on a phone what the app would have stored after a login of the demo user. Going through the intro and the login
 * would take seconds in each test.
 */
export async function storeLogin(phoneFolder: string, cloud: Cloud): Promise<void> {
  const { account } = await createCaller(cloud).logIn(cloud.demoAccount);
  const user = { ...account.user, accountId: account.user.id };
  const state = { account: { user, accountToken: '', terms: true, isLoading: false } };

  const incoming = await openIncoming(join(phoneFolder, 'incoming'));
  const storage = await openKeyValueFiles(join(phoneFolder, 'storage'), incoming);
  const secrets = await openKeyValueFiles(join(phoneFolder, 'secrets'), incoming);
  await storage.set('tovraAppStorage', 'persist:tovra', Buffer.from(JSON.stringify(state)));
  await secrets.set('secret', 'tovra-account-token', Buffer.from(account.accountToken));

  // The background of the light skin. The app downloads it during the intro.
  const documents = join(phoneFolder, 'documents');
  await mkdir(documents, { recursive: true });
  await copyFile('simulated-home/cloud/assets/light.jpg', join(documents, 'background1.jpg'));
}
