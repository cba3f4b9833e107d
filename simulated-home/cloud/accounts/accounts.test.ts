import { afterAll, beforeAll, describe, expect, it } from 'vitest';
import { createCaller, REGISTERED_PASSWORD } from '../../testing/createCaller.ts';
import { type SimulatedHome, startSimulatedHome } from '../../testing/startSimulatedHome.ts';

const HOUR = 3_600_000;

let home: SimulatedHome;
beforeAll(async () => {
  home = await startSimulatedHome();
});
afterAll(() => home.close());

describe('a new account', () => {
  it('is confirmed by a mailed link, in the language of its user', async () => {
    const kim = await register('Kim@tovra.example', 'de');
    expect(kim.account).toMatchObject({
      accountToken: expect.any(String),
      user: { smoId: expect.any(String), isConfirmedEmail: false, email: 'Kim@tovra.example' },
    });

    const page = await fetch(await findMailedLink('Adresse bestätigen'));

    expect(await page.text()).toContain('bestätigt');
    expect((await kim('GET /auth/profile')).body).toMatchObject({ isConfirmedEmail: true });
  });

  it('has no settings for Music Sync', async () => {
    const user = await register('silent@tovra.example');

    expect((await user('GET /settings')).body).not.toHaveProperty('configuration.music');
  });

  it('needs an e-mail address that no other account has, ignoring case', async () => {
    await register('he&she@tovra.example');

    await expect(register('He&she@tovra.example')).rejects.toThrow(/409.*"statusCode":409/);
    await expect(register('no address')).rejects.toThrow(/400/);
  });
});

describe('a login', () => {
  it('ignores the case of the address and spaces around it', async () => {
    await register('case@tovra.example');

    const { account } = await logIn(' CASE@tovra.example', REGISTERED_PASSWORD);

    expect(account.accountToken).not.toBe('');
  });

  it('respects the case of the password', async () => {
    await register('strict@tovra.example');

    await expect(logIn('strict@tovra.example', 'long enougH')).rejects.toThrow(/401/);
  });
});

it('a user can change the name, but not the address or the id', async () => {
  const user = await register('names@tovra.example');

  const { body } = await user('PUT /auth/profile', { firstName: 'Robin', email: 'x', smoId: 'x' });

  expect(body).toMatchObject({
    firstName: 'Robin',
    locale: 'en',
    email: 'names@tovra.example',
    smoId: user.account.user.smoId,
  });
});

describe('a new password', () => {
  it('is only accepted with the old one', async () => {
    const user = await register('thief@tovra.example');

    const answer = await user('POST /auth/changePassword', {
      oldPassword: 'wrong',
      newPassword: 'even longer',
    });

    expect(answer).toMatchObject({ status: 400, body: { code: 'incorrect_password' } });
  });

  it('logs out all phones', async () => {
    const phone = await register('change@tovra.example');
    const otherPhone = await logIn('change@tovra.example', REGISTERED_PASSWORD);

    const change = { oldPassword: REGISTERED_PASSWORD, newPassword: 'even longer' };
    expect((await phone('POST /auth/changePassword', change)).body).toEqual({ success: true });

    expect(await phone('GET /auth/profile')).toMatchObject({ status: 401 });
    expect(await otherPhone('GET /auth/profile')).toMatchObject({ status: 401 });
    await logIn('change@tovra.example', 'even longer');
  });
});

describe('the mailed link for a forgotten password', () => {
  it('sets a new password, and logs out all phones', async () => {
    const phone = await register('forgot@tovra.example');
    const link = await requestReset('forgot@tovra.example');

    expect(await setPassword(link, 'remembered')).toBe(200);

    expect(await phone('GET /auth/profile')).toMatchObject({ status: 401 });
    await logIn('forgot@tovra.example', 'remembered');
  });

  it('accepts no short password, but a longer one after that', async () => {
    await register('brief@tovra.example');
    const link = await requestReset('brief@tovra.example');

    expect(await setPassword(link, 'short')).toBe(400);
    expect(await setPassword(link, 'remembered')).toBe(200);
  });

  it('works only once', async () => {
    await register('once@tovra.example');
    const link = await requestReset('once@tovra.example');
    await setPassword(link, 'remembered');

    expect(await setPassword(link, 'taken over')).toBe(410);
    await logIn('once@tovra.example', 'remembered');
  });

  it('expires after a day', async () => {
    await register('late@tovra.example');
    const link = await requestReset('late@tovra.example');

    home.clock.advance(25 * HOUR);

    expect((await fetch(link)).status).toBe(410);
  });

  it.each([
    ['German', { accepted: 'de-DE,de;q=0.9,en;q=0.8', message: 'Dieser Link gilt nicht mehr' }],
    ['English', { accepted: 'en-GB,en;q=0.9,de;q=0.8', message: 'This link can no longer be used' }],
  ])('says in a %s browser that it has expired', async (_language, { accepted, message }) => {
    const headers = { 'accept-language': accepted };

    const page = await fetch(`${home.cloud.url}/auth/reset/expired-link`, { headers });

    expect(await page.text()).toContain(message);
  });
});

it('a removed account leaves no data behind, and its address can be used again', async () => {
  const user = await register('gone@tovra.example');

  await user('DELETE /auth/profile');

  expect(await user('GET /settings')).toMatchObject({ status: 401 });
  expect(JSON.stringify(home.cloud.data.value)).not.toContain(user.account.user.id);
  await register('gone@tovra.example');
});

it('passwords and tokens are not stored as plain text', async () => {
  const { account } = await register('secret@tovra.example');

  const stored = JSON.stringify(home.cloud.data.value);

  expect(stored).not.toContain(REGISTERED_PASSWORD);
  expect(stored).not.toContain(account.accountToken);
});

it('accounts and logins survive a restart', async () => {
  const { account } = await register('restart@tovra.example');

  home = await home.restart();

  expect(await createCaller(home.cloud, account)('GET /auth/profile')).toMatchObject({ status: 200 });
  await createCaller(home.cloud).logIn(home.cloud.demoAccount);
});

/** Creates an account. The returned function sends requests in its name, such as `kim('GET /settings')`. */
const register = (email: string, locale?: string) => createCaller(home.cloud).register(email, locale);

const logIn = (email: string, password: string) => createCaller(home.cloud).logIn({ email, password });

/** Returns the link with this text in the newest mail on the mailbox page. */
async function findMailedLink(text: string): Promise<string> {
  const mailbox = await (await fetch(`${home.cloud.url}/mailbox`)).text();
  const link = new RegExp(`<a href="([^"]+)">${text}</a>`).exec(mailbox)?.[1];
  if (!link) throw new Error(`No mail with "${text}"`);
  return link;
}

/** Asks for a new password, and returns the link from the mail. */
async function requestReset(email: string): Promise<string> {
  const { body } = await createCaller(home.cloud)('POST /auth/requestPasswordReset', { email });
  expect(body).toEqual({ success: true });
  return findMailedLink('Choose a new password');
}

/** Fills in the form to which the link leads. Resolves to the HTTP status. */
async function setPassword(link: string, password: string): Promise<number> {
  return (await fetch(link, { method: 'POST', body: new URLSearchParams({ password }) })).status;
}
