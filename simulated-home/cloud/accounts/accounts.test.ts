import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { createCaller } from '../../testing/createCaller.ts';
import type { Cloud } from '../cloud.ts';
import { startCloud } from '../startCloud.ts';

const folder = mkdtempSync(join(tmpdir(), 'cloud-accounts-'));
const household = { devices: [], rooms: [], deviceGroups: [] };
let time = Date.UTC(2026, 5, 1);
let cloud: Cloud;

const start = () =>
  startCloud({ folder, host: '127.0.31.3', port: 0, household, now: () => time, log: () => {} });

beforeAll(async () => {
  cloud = await start();
});
afterAll(async () => {
  await cloud.close();
  rmSync(folder, { recursive: true });
});

/** Returns the link with this text in the newest mail on the mailbox page. */
async function findLink(text: string): Promise<string> {
  const mailbox = await (await fetch(`${cloud.url}/mailbox`)).text();
  const link = new RegExp(`<a href="([^"]+)">${text}</a>`).exec(mailbox)?.[1];
  if (!link) throw new Error(`No mail with "${text}"`);
  return link;
}

const setPassword = (link: string, password: string) =>
  fetch(link, { method: 'POST', body: new URLSearchParams({ password }) });

test('a new account is confirmed by a mailed link, in its own language', async () => {
  const caller = await createCaller(cloud).register('Kim@tovra.example', 'de');
  expect(caller.account).toMatchObject({
    accountToken: expect.any(String),
    user: { smoId: expect.any(String), isConfirmedEmail: false, email: 'Kim@tovra.example' },
  });
  expect((await caller('GET /settings')).body).not.toHaveProperty('configuration.music');
  expect(await (await fetch(await findLink('Adresse bestätigen'))).text()).toContain('bestätigt');
  expect((await caller('GET /auth/profile')).body).toMatchObject({ isConfirmedEmail: true });
});

test('e-mail addresses ignore case, and each has only one account', async () => {
  await createCaller(cloud).register('he&she@tovra.example');
  await expect(createCaller(cloud).register('He&she@tovra.example')).rejects.toThrow(/409.*"statusCode":409/);
  await expect(createCaller(cloud).register('no address')).rejects.toThrow(/400/);
  const credentials = { email: ' HE&she@tovra.example', password: 'long enough' };
  expect((await createCaller(cloud).logIn(credentials)).account.accountToken).not.toBe('');
  await expect(createCaller(cloud).logIn({ ...credentials, password: 'long enougH' })).rejects.toThrow(/401/);
});

test('updating a profile can change the name, but not the address or the id', async () => {
  const caller = await createCaller(cloud).register('names@tovra.example');
  expect(await caller('PUT /auth/profile', { firstName: 'Robin', email: 'x', smoId: 'x' })).toMatchObject({
    body: {
      firstName: 'Robin',
      locale: 'en',
      email: 'names@tovra.example',
      smoId: caller.account.user.smoId,
    },
  });
});

test('changing the password logs out all phones', async () => {
  const email = 'change@tovra.example';
  const phones = [await createCaller(cloud).register(email)];
  phones.push(await createCaller(cloud).logIn({ email, password: 'long enough' }));
  const change = (oldPassword: string) =>
    phones[0]!('POST /auth/changePassword', { oldPassword, newPassword: 'even longer' });
  expect(await change('wrong')).toMatchObject({ status: 400, body: { code: 'incorrect_password' } });
  expect((await change('long enough')).body).toEqual({ success: true });
  for (const phone of phones) expect((await phone('GET /auth/profile')).status).toBe(401);
  await createCaller(cloud).logIn({ email, password: 'even longer' });
});

test('a mailed link can reset a forgotten password, once and within a day', async () => {
  const email = 'forgot@tovra.example';
  const caller = await createCaller(cloud).register(email);
  const requestReset = () => createCaller(cloud)('POST /auth/requestPasswordReset', { email });
  expect((await requestReset()).body).toEqual({ success: true });
  const link = await findLink('Choose a new password');
  expect((await setPassword(link, 'short')).status).toBe(400);
  expect((await setPassword(link, 'remembered')).status).toBe(200);
  expect((await setPassword(link, 'taken over')).status).toBe(410);
  expect((await caller('GET /auth/profile')).status).toBe(401);
  await createCaller(cloud).logIn({ email, password: 'remembered' });

  await requestReset();
  const expired = await findLink('Choose a new password');
  time += 25 * 60 * 60_000;
  expect((await fetch(expired)).status).toBe(410);
});

test.each([
  ['de-DE,de;q=0.9,en;q=0.8', 'Dieser Link gilt nicht mehr'],
  ['en-GB,en;q=0.9,de;q=0.8', 'This link can no longer be used'],
])('an expired link shows its message in the language of the browser: %s', async (language, title) => {
  const answer = await fetch(`${cloud.url}/auth/reset/used`, { headers: { 'accept-language': language } });
  expect(await answer.text()).toContain(title);
});

test('removing an account deletes all its data', async () => {
  const email = 'gone@tovra.example';
  const caller = await createCaller(cloud).register(email);
  await caller('DELETE /auth/profile');
  expect((await caller('GET /settings')).status).toBe(401);
  expect(JSON.stringify(cloud.data.value)).not.toContain(caller.account.user.id);
  await createCaller(cloud).register(email);
});

test('accounts and logins survive a restart, and no password or token is stored as plain text', async () => {
  const caller = await createCaller(cloud).register('restart@tovra.example');
  const kept = JSON.stringify(cloud.data.value);
  expect(kept).not.toContain('long enough');
  expect(kept).not.toContain(caller.account.accountToken);
  await cloud.close();
  cloud = await start();
  expect((await createCaller(cloud, caller.account)('GET /auth/profile')).status).toBe(200);
  await createCaller(cloud).logIn(cloud.demoAccount);
});
