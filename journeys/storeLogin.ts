import { readdirSync, readFileSync } from 'node:fs';
import { copyFile, mkdir } from 'node:fs/promises';
import { join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import { openIncoming } from '../phone/durableFiles.ts';
import { openKeyValueFiles } from '../phone/keyValueFiles.ts';
import type { Cloud } from '../simulated-home/cloud/cloud.ts';
import { createCaller } from '../simulated-home/testing/createCaller.ts';

const LOGIN_TIMEOUT_MS = 30_000;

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

/** Waits until the app has stored a login in the folder of a phone. */
export async function untilLoginIsStored(phoneFolder: string): Promise<void> {
  const deadline = Date.now() + LOGIN_TIMEOUT_MS;
  while (!isLoginStored(phoneFolder)) {
    if (Date.now() > deadline) throw new Error('The phone has not stored the login');
    await sleep(50);
  }
}

/** Whether the app has stored the user and the user's token. */
function isLoginStored(phoneFolder: string): boolean {
  const find = (folder: string, key: string) =>
    readdirSync(join(phoneFolder, folder)).find((name) => name.includes(key));
  const state = find('storage', 'persist_tovra');
  const isUserStored =
    state !== undefined &&
    readFileSync(join(phoneFolder, 'storage', state), 'utf8').includes('"isConfirmedEmail":true');
  return isUserStored && find('secrets', 'account-token') !== undefined;
}
