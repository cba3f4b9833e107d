import { symlink, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { afterAll, beforeAll, describe, expect, it } from 'vitest';
import { type PhoneWithApp, startPhoneWithApp } from './testing/startPhoneWithApp.ts';

// The phone serves the app's page to the browser, and the documents that the app has stored.

/** The page has this build setting in a <meta> tag, which the first characters would close. */
const SETTING_THAT_STARTS_SCRIPT = '"><script>x</script>&';

/** The path of the stored document "a b,ü.jpg". */
const PICTURE_PATH = '/documents/a%20b%2C%C3%BC.jpg';

/** With this header, other websites can't show an answer. */
const HIDDEN_FROM_WEBSITES = { 'cross-origin-resource-policy': 'same-origin' };

let phone: PhoneWithApp;
beforeAll(async () => {
  phone = await startPhoneWithApp({ WEBSITE_URL: SETTING_THAT_STARTS_SCRIPT });
  const documents = join(phone.folder, 'data', 'documents');
  await writeFile(join(documents, 'a b,ü.jpg'), 'picture');
  await writeFile(join(phone.folder, 'private.jpg'), 'private'); // outside the folders that are served
  await symlink(phone.folder, join(documents, 'link-to-parent'));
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

describe('files', () => {
  it('a document is served, but other websites can’t show it', async () => {
    expect(await phone.get(PICTURE_PATH)).toMatchObject({
      status: 200,
      body: 'picture',
      headers: HIDDEN_FROM_WEBSITES,
    });
  });

  it.each([
    '/documents/none.jpg',
    '/assets/none.js',
    '/../private.jpg',
    '/documents/%2e%2e/%2e%2e/private.jpg', // %2e is a dot
    '/documents/%252e%252e/private.jpg', // %25 is a percent sign
    '/assets/..%2f..%2fprivate.jpg', // %2f is a slash
  ])('no file is found at %s', async (path) => {
    const body = expect.stringContaining('no such file');

    expect(await phone.get(path)).toMatchObject({ status: 404, body, headers: HIDDEN_FROM_WEBSITES });
  });

  it.each(['/documents/..%2f..%2fprivate.jpg', '/documents/link-to-parent/private.jpg'])(
    '%s is refused, because it leads out of the documents',
    async (path) => {
      const body = expect.stringContaining('documents folder');

      expect(await phone.get(path)).toMatchObject({ status: 400, body, headers: HIDDEN_FROM_WEBSITES });
    },
  );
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

describe('invalid paths', () => {
  /** Becomes "http://phone*[", which can't be parsed. */
  const PATH_OF_INVALID_URL = '*[';

  it.each(['/documents/%', PATH_OF_INVALID_URL])('%s is refused', async (path) => {
    expect(await phone.get(path)).toMatchObject({ status: 400, headers: HIDDEN_FROM_WEBSITES });
  });

  it('get an answer even if they are for a WebSocket', async () => {
    const upgrade = { Connection: 'Upgrade', Upgrade: 'websocket' };

    expect(await phone.get(PATH_OF_INVALID_URL, upgrade)).toMatchObject({ status: 403 });
  });
});

// Other websites can open the app with a link such as "pmr://link/alexa". The phone turns it into a path of the app.
// Browsers would read "//evil.example" or "/\evil.example" as another website, so the path must have a single slash.
it.each(['pmr://evil.example/x?a=1', 'pmr:////evil.example/x?a=1', 'pmr:///\\evil.example/x?a=1'])(
  'the link %s opens a path of the app, and not another website',
  async (link) => {
    const { status, headers } = await phone.get(`/open?link=${encodeURIComponent(link)}`);

    expect({ status, opened: headers.location }).toEqual({ status: 303, opened: '/evil.example/x?a=1' });
  },
);
