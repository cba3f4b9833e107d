import { symlink, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, it } from 'vitest';
import { type PhoneWithApp, startPhoneWithApp } from './testing/startPhoneWithApp.ts';

// The phone serves the files in /assets and /documents. The file "private.jpg" exists, but outside these folders.

let phone: PhoneWithApp;
beforeAll(async () => {
  phone = await startPhoneWithApp();
  await writeFile(join(phone.folder, 'private.jpg'), 'private');
  await symlink(phone.folder, join(phone.folder, 'data', 'documents', 'link-to-parent'));
});
afterAll(() => phone.close());

/** With this header, other websites can't show an answer. */
const headers = { 'cross-origin-resource-policy': 'same-origin' };

it.each([
  '/documents/none.jpg',
  '/assets/none.js',
  '/../private.jpg',
  '/documents/%2e%2e/%2e%2e/private.jpg', // %2e is a dot
  '/documents/%252e%252e/private.jpg', // %25 is a percent sign
  '/assets/..%2f..%2fprivate.jpg', // %2f is a slash
])('no file is found at %s', async (path) => {
  const body = expect.stringContaining('no such file');

  expect(await phone.get(path)).toMatchObject({ status: 404, body, headers });
});

it.each(['/documents/..%2f..%2fprivate.jpg', '/documents/link-to-parent/private.jpg'])(
  '%s is refused, because it leads out of the documents',
  async (path) => {
    const body = expect.stringContaining('documents folder');

    expect(await phone.get(path)).toMatchObject({ status: 400, body, headers });
  },
);

/** Becomes "http://phone*[", which can't be parsed. */
const PATH_OF_INVALID_URL = '*[';

it.each(['/documents/%', PATH_OF_INVALID_URL])('the invalid path %s is refused', async (path) => {
  expect(await phone.get(path)).toMatchObject({ status: 400, headers });
});

it('an invalid path gets an answer even if it is for a WebSocket', async () => {
  const upgrade = { Connection: 'Upgrade', Upgrade: 'websocket' };

  expect(await phone.get(PATH_OF_INVALID_URL, upgrade)).toMatchObject({ status: 403 });
});
