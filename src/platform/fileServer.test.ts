import { createConnection } from 'node:net';
import { text } from 'node:stream/consumers';
import { afterAll, beforeAll, expect, it } from 'vitest';
import { documents } from './documents';
import { startFileServer, stopFileServer } from './fileServer';
import { startTestPhone, type TestPhone } from './testing/startTestPhone';

const PORT = 49159;
let phone: TestPhone;
beforeAll(async () => {
  phone = await startTestPhone();
  await documents.write('image', 'firmware');
  await startFileServer(PORT, 'old');
  await startFileServer(PORT, 'new');
});
afterAll(() => phone.close());

const ask = (path: string, method = 'GET') => fetch(`http://${phone.address}:${PORT}${path}`, { method });

/** Sends the path unchanged, while a browser would normalise it. */
const requestRaw = async (path: string) => {
  const socket = createConnection({ host: phone.address, port: PORT });
  socket.write(`GET ${path} HTTP/1.1\r\nHost: phone\r\nConnection: close\r\n\r\n`);
  return (await text(socket)).split('\r\n')[0];
};

it('serves documents only with the token of the last start', async () => {
  expect(await (await ask('/image?token=new')).text()).toBe('firmware');
  expect((await ask('/image?token=old')).status).toBe(403);
  expect((await ask('/image')).status).toBe(403);
  expect((await ask('/image?token=new', 'POST')).status).toBe(405);
  expect((await ask('/missing?token=new')).status).toBe(404);
});

it.each(['/../storage', '/%2e%2e/storage', '/..%2fstorage', '/', '//etc/passwd', '*['])(
  'serves nothing outside the documents folder: %s',
  async (path) => {
    expect(await requestRaw(`${path}?token=new`)).toMatch(/ 40[34] /);
  },
);

it('stops on request, and when the phone ends', async () => {
  await stopFileServer();
  await expect(ask('/image?token=new')).rejects.toThrow();
  await startFileServer(PORT, 'new');
  await phone.stop();
  await expect(ask('/image?token=new')).rejects.toThrow();
});
