import { symlink, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { afterAll, beforeAll, describe, expect, it } from 'vitest';
import { type PhoneWithApp, startPhoneWithApp } from './testing/startPhoneWithApp.ts';

// The phone serves the app's page to the browser, and the documents that the app has stored.

/** The path of the stored document "a b,ü.jpg". */
const PICTURE_PATH = '/documents/a%20b%2C%C3%BC.jpg';

/** A build setting that would end the page's tag for it, and start a script. */
const SETTING_WITH_SCRIPT = '"><script>x</script>&';

/** With this header, browsers don't show an answer on other websites. */
const ONLY_FOR_OUR_PAGE = { 'cross-origin-resource-policy': 'same-origin' };

let phone: PhoneWithApp;
beforeAll(async () => {
  phone = await startPhoneWithApp({ WEBSITE_URL: SETTING_WITH_SCRIPT });
  const documents = join(phone.folder, 'data', 'documents');
  await writeFile(join(documents, 'a b,ü.jpg'), 'picture');
  await writeFile(join(phone.folder, 'private.jpg'), 'private'); // outside the folders that the phone serves
  await symlink(phone.folder, join(documents, 'link-to-parent'));
});
afterAll(() => phone.close());

describe('the page', () => {
  it.each(['/', '/index.html', '/link/alexa?code=1'])('is served at %s, with its token', async (path) => {
    const { body, headers } = await phone.get(path);

    expect(body).toContain(`<meta name="phone-token" content="${phone.token}">`);
    expect(headers).toMatchObject({ 'cache-control': 'no-store', 'x-frame-options': 'SAMEORIGIN' });
  });

  it('contains the build settings in a form that can’t run as a script', async () => {
    const { body } = await phone.get('/');

    expect(body).toContain('name="build-settings"');
    expect(body).not.toContain('<script>');
  });

  it('can load its scripts, and a new token', async () => {
    expect(await phone.get('/assets/app.js')).toMatchObject({ status: 200, body: 'start()' });
    expect(await phone.get('/phone/token')).toMatchObject({ status: 200, body: phone.token });
  });
});

it('a stored document is served, but browsers keep it from other websites', async () => {
  expect(await phone.get(PICTURE_PATH)).toMatchObject({
    status: 200,
    body: 'picture',
    headers: ONLY_FOR_OUR_PAGE,
  });
});

// The file "private.jpg" exists, but outside the folders that the phone serves.
it.each([
  ['of a missing document', '/documents/none.jpg'],
  ['of a missing file of the app', '/assets/none.js'],
  ['with dots', '/../private.jpg'],
  ['with encoded dots', '/documents/%2e%2e/%2e%2e/private.jpg'],
  ['with dots encoded twice', '/documents/%252e%252e/private.jpg'],
  ['with encoded slashes', '/assets/..%2f..%2fprivate.jpg'],
])('a path %s leads to no file: %s', async (_what, path) => {
  expect(await phone.get(path)).toMatchObject({
    status: 404,
    body: expect.stringContaining('no such file'),
    headers: ONLY_FOR_OUR_PAGE,
  });
});

it.each([
  ['through a link', '/documents/link-to-parent/private.jpg'],
  ['with encoded slashes', '/documents/..%2f..%2fprivate.jpg'],
])('a path that leaves the documents folder %s is refused: %s', async (_what, path) => {
  expect(await phone.get(path)).toMatchObject({
    status: 400,
    body: expect.stringContaining('documents folder'),
    headers: ONLY_FOR_OUR_PAGE,
  });
});

describe('an invalid URL is refused', () => {
  it.each([
    ['with an incomplete code', '/documents/%'],
    ['with an open bracket', '*['],
  ])('%s', async (_what, path) => {
    expect(await phone.get(path)).toMatchObject({ status: 400, headers: ONLY_FOR_OUR_PAGE });
  });

  it('for a socket, like any other without a token', async () => {
    const upgrade = { Connection: 'Upgrade', Upgrade: 'websocket' };

    expect(await phone.get('*[', upgrade)).toMatchObject({ status: 403 });
  });
});

// An attacker's website can make its own name resolve to this machine, and would then count as the origin of the answer.
it.each([
  ['the page', '/'],
  ['its token', '/phone/token'],
  ['a document', PICTURE_PATH],
])('%s is not served under a foreign host name', async (_what, path) => {
  const answer = await phone.get(path, { Host: `evil.example:${phone.port}` });

  expect(answer.status).toBe(403);
  expect(answer.body).not.toContain(phone.token);
});
