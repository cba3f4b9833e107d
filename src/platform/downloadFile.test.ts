import { readdir } from 'node:fs/promises';
import { createServer, type RequestListener } from 'node:http';
import { join } from 'node:path';
import { gzipSync } from 'node:zlib';
import { afterEach, beforeEach, describe, expect, it } from 'vitest';
import { listen } from '../../phone/testing/listen';
import { documents } from './documents';
import { downloadFile } from './http';
import { startTestPhone, type TestPhone } from './testing/startTestPhone';

// The phone downloads files for the app from a web server. Each test sets `respond`, which is how the server answers.
let respond: RequestListener;
let url: string;
let phone: TestPhone;
beforeEach(async () => {
  const server = createServer((request, response) => respond(request, response));
  url = `http://127.0.0.1:${await listen(server, '127.0.0.1')}/`;
  phone = await startTestPhone();
  await documents.write('pictures/lamp', 'old');
});
afterEach(() => phone.close());

const send3Megabytes: RequestListener = (_, response) =>
  response.writeHead(200, { 'Content-Length': 3e6 }).end(Buffer.alloc(3e6, 'x'));

it('a download replaces the old file', async () => {
  respond = send3Megabytes;

  expect(await downloadFile({ method: 'GET', url }, 'pictures/lamp')).toEqual({ status: 200, bytes: 3e6 });

  expect(await documents.read('pictures/lamp')).toHaveLength(3e6);
});

it('a download stores a compressed file uncompressed, in a new folder if necessary', async () => {
  respond = (_, response) =>
    response.writeHead(200, { 'Content-Encoding': 'gzip' }).end(gzipSync('uncompressed'));

  await downloadFile({ method: 'GET', url }, 'new-folder/text');

  expect(await documents.readText('new-folder/text')).toBe('uncompressed');
});

it('a download reports its progress', async () => {
  respond = send3Megabytes;
  const progress: number[] = [];

  await downloadFile({ method: 'GET', url }, 'pictures/lamp', {
    onProgress: (received, total) => progress.push(received / total!),
  });

  expect(progress.at(-1)).toBe(1);
  expect(progress).toEqual(progress.toSorted((one, other) => one - other));
});

describe('a download keeps the old file', () => {
  async function expectOldFile(): Promise<void> {
    expect(await documents.readText('pictures/lamp')).toBe('old');
    expect(await readdir(join(phone.folder, 'incoming'))).toEqual([]); // nothing is left of the new one
  }

  it('if the server has no new one', async () => {
    respond = (_, response) => response.writeHead(404).end('nothing here');

    expect(await downloadFile({ method: 'GET', url }, 'pictures/lamp')).toEqual({ status: 404, bytes: 0 });

    await expectOldFile();
  });

  it.each([
    ['is cut off', { headers: { 'Content-Length': 100 } }],
    ['of unknown length is cut off', { headers: {} }],
  ])('if the new one %s', async (_, { headers }) => {
    respond = (_request, response) =>
      response.writeHead(200, headers).write('half', () => response.destroy());

    await expect(downloadFile({ method: 'GET', url }, 'pictures/lamp')).rejects.toThrow(/^Network Error$/);

    await expectOldFile();
  });

  it('if the new one takes too long', async () => {
    respond = () => {}; // sends nothing

    const download = downloadFile({ method: 'GET', url, timeout: 50 }, 'pictures/lamp');
    await expect(download).rejects.toThrow('timeout of 50 ms exceeded');

    await expectOldFile();
  });
});

it.each([
  ['outside the documents folder', '../x', 'documents folder'],
  ['that is a folder', 'pictures', 'EISDIR'],
])('a download fails if it should go to a path %s', async (_, path, error) => {
  respond = (_request, response) => response.end('new');

  await expect(downloadFile({ method: 'GET', url }, path)).rejects.toThrow(error);
});
