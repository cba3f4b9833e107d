import { symlink, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { afterAll, beforeAll, describe, expect, it } from 'vitest';
import { type PhoneWithApp, startPhoneWithApp } from './testing/startPhoneWithApp.ts';

// The phone serves the app's page to the browser, and the documents that the app has stored.

/** The path of the stored document "a b,ü.jpg". */
const PICTURE_PATH = '/documents/a%20b%2C%C3%BC.jpg';

/** With this header, browsers don't show an answer on other websites. All answers have it, even errors. */
const ONLY_FOR_OUR_PAGE = { 'cross-origin-resource-policy': 'same-origin' };

/** The page contains this build setting in a <meta> tag, which the first characters would close. */
const SETTING_THAT_STARTS_SCRIPT = '"><script>x</script>&';

let phone: PhoneWithApp;
beforeAll(async () => {
  phone = await startPhoneWithApp({ WEBSITE_URL: SETTING_THAT_STARTS_SCRIPT });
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

  it('doesn’t run a script that a build setting contains', async () => {
    const { body } = await phone.get('/');

    expect(body).toContain('name="build-settings"');
    expect(body).not.toContain('<script>');
  });

  it('can load its script', async () => {
    const CONTENT = 'start()'; // of the script in the app that this phone was started with
    expect(await phone.get('/assets/app.js')).toMatchObject({ status: 200, body: CONTENT });
  });

  it('can load a new token', async () => {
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

const NO_SUCH_FILE = { status: 404, body: expect.stringContaining('no such file') };
const OUTSIDE_DOCUMENTS = { status: 400, body: expect.stringContaining('documents folder') };

it.each(['/documents/none.jpg', '/assets/none.js'])('the missing file %s is not found', async (path) => {
  expect(await phone.get(path)).toMatchObject({ ...NO_SUCH_FILE, headers: ONLY_FOR_OUR_PAGE });
});

// The file "private.jpg" exists, but outside the folders that the phone serves.
describe('a private file can’t be read', () => {
  it.each([
    ['with dots, which are resolved before the file is looked up', '/../private.jpg', NO_SUCH_FILE],
    ['with encoded dots, which are resolved as well', '/documents/%2e%2e/%2e%2e/private.jpg', NO_SUCH_FILE],
    [
      'with dots encoded twice, which are decoded only once',
      '/documents/%252e%252e/private.jpg',
      NO_SUCH_FILE,
    ],
    ['with encoded slashes, which stay encoded in /assets', '/assets/..%2f..%2fprivate.jpg', NO_SUCH_FILE],
    [
      'with encoded slashes, which are decoded in /documents',
      '/documents/..%2f..%2fprivate.jpg',
      OUTSIDE_DOCUMENTS,
    ],
    ['through a link, which is followed', '/documents/link-to-parent/private.jpg', OUTSIDE_DOCUMENTS],
  ])('%s: %s', async (_how, path, refusal) => {
    expect(await phone.get(path)).toMatchObject({ ...refusal, headers: ONLY_FOR_OUR_PAGE });
  });
});

describe('an invalid URL is refused', () => {
  const PATH_OF_INVALID_URL = '*['; // the phone adds its host name, and "http://phone*[" can't be parsed

  it.each([
    ['with an incomplete percent code', '/documents/%'],
    ['with an invalid host name', PATH_OF_INVALID_URL],
  ])('%s', async (_what, path) => {
    expect(await phone.get(path)).toMatchObject({ status: 400, headers: ONLY_FOR_OUR_PAGE });
  });

  it('when a WebSocket is opened', async () => {
    const upgrade = { Connection: 'Upgrade', Upgrade: 'websocket' };

    // The phone refuses all WebSockets with 403, whatever the reason.
    expect(await phone.get(PATH_OF_INVALID_URL, upgrade)).toMatchObject({ status: 403 });
  });
});

// Attackers can make the name of their website resolve to this machine. For the browser, the phone's answers would then belong
// to that website, and its scripts could read them.
it.each([
  ['the page', '/'],
  ['its token', '/phone/token'],
  ['a document', PICTURE_PATH],
])('%s is not served under a foreign host name', async (_what, path) => {
  const answer = await phone.get(path, { Host: `evil.example:${phone.port}` });

  expect(answer.status).toBe(403);
  expect(answer.body).not.toContain(phone.token);
});
