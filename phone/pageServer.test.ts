import { symlink, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { afterAll, beforeAll, describe, expect, it } from 'vitest';
import { type PhoneWithApp, startPhoneWithApp } from './testing/startPhoneWithApp.ts';

const PICTURE_PATH = '/documents/a%20b%2C%C3%BC.jpg';

let phone: PhoneWithApp;
beforeAll(async () => {
  phone = await startPhoneWithApp({ WEBSITE_URL: '"><script>x</script>&' });
  const documents = join(phone.folder, 'data', 'documents');
  await writeFile(join(documents, 'a b,ü.jpg'), 'picture');
  await symlink(phone.folder, join(documents, 'out'));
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

it('a stored document is served, but only to the page', async () => {
  const answer = await phone.get(PICTURE_PATH);

  expect(answer).toMatchObject({ status: 200, body: 'picture' });
  expect(answer.headers['cross-origin-resource-policy']).toBe('same-origin');
});

it.each([
  ['a missing document', '/documents/none.jpg', { status: 404, error: 'no such file' }],
  ['a missing file of the app', '/assets/none.js', { status: 404, error: 'no such file' }],
  ['a link out of the folder', '/documents/out/private.jpg', { status: 400, error: 'documents folder' }],
  ['a parent folder', '/documents/%2e%2e/%2e%2e/private.jpg', { status: 404, error: 'no such file' }],
  ['encoded slashes', '/documents/..%2f..%2fprivate.jpg', { status: 400, error: 'documents folder' }],
  ['double encoding', '/documents/%252e%252e/private.jpg', { status: 404, error: 'no such file' }],
  ['invalid encoding', '/documents/%', { status: 400, error: '' }],
  ['the parent of the app', '/../private.jpg', { status: 404, error: 'no such file' }],
  ['encoded slashes in an asset', '/assets/..%2f..%2fprivate.jpg', { status: 404, error: 'no such file' }],
])('a path with %s is refused: %s', async (_what, path, { status, error }) => {
  const answer = await phone.get(path);

  expect(answer).toMatchObject({ status, body: expect.stringContaining(error) });
  expect(answer.headers['cross-origin-resource-policy']).toBe('same-origin');
});

it('an invalid URL is refused, in requests for a page and for a socket', async () => {
  expect(await phone.get('*[')).toMatchObject({ status: 400 });
  expect(await phone.get('*[', { Connection: 'Upgrade', Upgrade: 'websocket' })).toMatchObject({
    status: 403,
  });
});

it.each(['/', '/phone/token', PICTURE_PATH])(
  '%s is not served to a foreign host name that resolves to this machine',
  async (path) => {
    const answer = await phone.get(path, { Host: `evil.example:${phone.port}` });

    expect(answer.status).toBe(403);
    expect(answer.body).not.toContain(phone.token);
  },
);
