import { createConnection } from 'node:net';
import { text } from 'node:stream/consumers';
import { afterEach, beforeEach, expect, it } from 'vitest';
import { documents } from './documents';
import { startFileServer, stopFileServer } from './fileServer';
import { startTestPhone, type TestPhone } from './testing/startTestPhone';

// Lamps download new firmware from this server on the phone. Each start gives it a new token.

const PORT = 49159;

let phone: TestPhone;
beforeEach(async () => {
  phone = await startTestPhone();
  await documents.write('image', 'firmware');
  await startFileServer(PORT, 'old-token');
  await startFileServer(PORT, 'token'); // replaces the first server
});
afterEach(() => phone.close());

const request = (path: string, method = 'GET') => fetch(`http://${phone.address}:${PORT}${path}`, { method });

it('the server sends a document to a device with the token', async () => {
  expect(await (await request('/image?token=token')).text()).toBe('firmware');
});

it.each([
  ['without a token', { path: '/image', method: 'GET', status: 403 }],
  ['with the token of an earlier start', { path: '/image?token=old-token', method: 'GET', status: 403 }],
  ['for a missing file', { path: '/missing?token=token', method: 'GET', status: 404 }],
  ['with another method', { path: '/image?token=token', method: 'POST', status: 405 }],
])('the server refuses a request %s', async (_, { path, method, status }) => {
  expect((await request(path, method)).status).toBe(status);
});

/** Without a slash at its beginning, this would become part of the host. */
const INVALID_PATH = '*[';

it.each(['/../storage', '/%2e%2e/storage', '/..%2fstorage', '/', '//etc/passwd', INVALID_PATH])(
  'the server sends nothing from outside the documents folder: %s',
  async (path) => {
    // A socket sends the path unchanged, while `fetch` would normalise it.
    const socket = createConnection({ host: phone.address, port: PORT });
    socket.write(`GET ${path}?token=token HTTP/1.1\r\nHost: phone\r\nConnection: close\r\n\r\n`);

    const [statusLine] = (await text(socket)).split('\r\n');
    expect(statusLine).toMatch(/ 40[34] /);
  },
);

it('the server can be stopped', async () => {
  await stopFileServer();

  await expect(request('/image?token=token')).rejects.toThrow();
});

it('the server stops when the phone ends', async () => {
  await phone.stop();

  await expect(request('/image?token=token')).rejects.toThrow();
});
