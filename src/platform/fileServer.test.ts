import { createConnection } from 'node:net';
import { text } from 'node:stream/consumers';
import { afterEach, beforeEach, expect, it } from 'vitest';
import { documents } from './documents';
import { startFileServer, stopFileServer } from './fileServer';
import { startTestPhone, type TestPhone } from './testing/startTestPhone';

const PORT = 49159;

let phone: TestPhone;
beforeEach(async () => {
  phone = await startTestPhone();
  await documents.write('image', 'firmware');
  await startFileServer(PORT, 'first-token');
  await startFileServer(PORT, 'token');
});
afterEach(() => phone.close());

const request = (path: string, method = 'GET') => fetch(`http://${phone.address}:${PORT}${path}`, { method });

it('serves documents', async () => {
  expect(await (await request('/image?token=token')).text()).toBe('firmware');
});

it.each([
  ['without a token', { path: '/image', method: 'GET', status: 403 }],
  ['with the token of an earlier start', { path: '/image?token=first-token', method: 'GET', status: 403 }],
  ['for a missing file', { path: '/missing?token=token', method: 'GET', status: 404 }],
  ['with another method', { path: '/image?token=token', method: 'POST', status: 405 }],
])('refuses requests %s', async (_, { path, method, status }) => {
  expect((await request(path, method)).status).toBe(status);
});

it.each(['/../storage', '/%2e%2e/storage', '/..%2fstorage', '/', '//etc/passwd', '*['])(
  'serves nothing outside the documents folder: %s',
  async (path) => {
    // A socket sends the path unchanged, while `fetch` would normalise it.
    const socket = createConnection({ host: phone.address, port: PORT });
    socket.write(`GET ${path}?token=token HTTP/1.1\r\nHost: phone\r\nConnection: close\r\n\r\n`);

    const [statusLine] = (await text(socket)).split('\r\n');
    expect(statusLine).toMatch(/ 40[34] /);
  },
);

it('stops on request', async () => {
  await stopFileServer();

  await expect(request('/image?token=token')).rejects.toThrow();
});

it('stops when the phone ends', async () => {
  await phone.stop();

  await expect(request('/image?token=token')).rejects.toThrow();
});
