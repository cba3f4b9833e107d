import { writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { afterAll, beforeAll, describe, expect, it } from 'vitest';
import { type PhoneWithApp, startPhoneWithApp } from './testing/startPhoneWithApp.ts';

// The phone serves the app's page to the browser, and the documents that the app has stored.

/** The page has this build setting in a <meta> tag, which the first characters would close. */
const SETTING_THAT_STARTS_SCRIPT = '"><script>x</script>&';

/** The path of the stored document "a b,ü.jpg". */
const PICTURE_PATH = '/documents/a%20b%2C%C3%BC.jpg';

let phone: PhoneWithApp;
beforeAll(async () => {
  phone = await startPhoneWithApp({ WEBSITE_URL: SETTING_THAT_STARTS_SCRIPT });
  await writeFile(join(phone.folder, 'data', 'documents', 'a b,ü.jpg'), 'picture');
});
afterAll(() => phone.close());

describe('the page', () => {
  it.each(['/', '/index.html', '/link/alexa?code=1'])('is served at %s', async (path) => {
    const { body, headers } = await phone.get(path);

    expect(body).toContain(`<meta name="phone-token" content="${phone.token}">`);
    expect(headers).toMatchObject({ 'cache-control': 'no-store', 'x-frame-options': 'SAMEORIGIN' });
  });

  it('doesn’t run a script that a build setting contains', async () => {
    const { body } = await phone.get('/');

    expect(body).toContain('name="build-settings"');
    expect(body).not.toContain('<script>');
  });

  it('can load its script', async () => {
    expect(await phone.get('/assets/app.js')).toMatchObject({ status: 200, body: 'start()' });
  });

  it('can load a new token', async () => {
    expect(await phone.get('/phone/token')).toMatchObject({ status: 200, body: phone.token });
  });
});

it('a stored document is served, but other websites can’t show it', async () => {
  expect(await phone.get(PICTURE_PATH)).toMatchObject({
    status: 200,
    body: 'picture',
    headers: { 'cross-origin-resource-policy': 'same-origin' },
  });
});

// Attackers can make the name of their website resolve to this machine, to read the phone's answers.
it.each([
  ['the page', '/'],
  ['its token', '/phone/token'],
  ['a document', PICTURE_PATH],
])('%s is not served under a foreign host name', async (_what, path) => {
  const answer = await phone.get(path, { Host: `evil.example:${phone.port}` });

  expect(answer.status).toBe(403);
  expect(answer.body).not.toContain(phone.token);
});
