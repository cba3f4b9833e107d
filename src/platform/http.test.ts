import { createReadStream } from 'node:fs';
import { readdir } from 'node:fs/promises';
import { createServer as createHttpServer, type RequestListener } from 'node:http';
import { createServer } from 'node:net';
import { join } from 'node:path';
import { pipeline } from 'node:stream';
import { gzipSync } from 'node:zlib';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { listen } from '../../phone/testing/listen';
import { documents } from './documents';
import { downloadFile, type HttpAnswer, sendHttp } from './http';
import { startTestPhone, type TestPhone } from './testing/startTestPhone';

// The phone sends the app's requests to a web server. Each test sets `respond`, which is how the server answers.
let respond: RequestListener;
let port: number;
let url: string;
let phone: TestPhone;
beforeEach(async () => {
  const server = createHttpServer((request, response) => respond(request, response));
  port = await listen(server, '127.0.0.1');
  url = `http://127.0.0.1:${port}/`;
  phone = await startTestPhone();
});
afterEach(() => phone.close());

const readText = ({ body }: HttpAnswer) => new TextDecoder().decode(body);

/** Responds with a description of the request. */
const echo: RequestListener = async (request, response) => {
  let body = '';
  for await (const part of request) body += part;
  const { method, headers, socket } = request;
  response.setHeader('X-Repeated', ['one', 'two']);
  response.end(JSON.stringify({ method, headers, body, sender: socket.remoteAddress }));
};
/** Returns the request that `echo` has described. */
const readRequest = (answer: HttpAnswer) => JSON.parse(readText(answer));

const sendNothing: RequestListener = () => {};
const sendNotFound: RequestListener = (_, response) => response.writeHead(404).end('nothing here');
const sendCompressed: RequestListener = (_, response) =>
  response.writeHead(200, { 'Content-Encoding': 'gzip' }).end(gzipSync('uncompressed'));
const breakOff: RequestListener = (_, response) =>
  response.writeHead(200, { 'Content-Length': 100 }).write('half', () => response.destroy());

describe('a request', () => {
  it('is sent by the phone with all its headers, whatever a browser would allow', async () => {
    respond = echo;

    const answer = await sendHttp({
      method: 'DELETE',
      url,
      headers: { Authorization: 'token', Origin: 'http://another-page', 'X-Request-Id': '1' },
      body: '{"id":"ä"}',
    });

    expect(readRequest(answer)).toMatchObject({
      sender: phone.address,
      method: 'DELETE',
      headers: {
        authorization: 'token',
        origin: 'http://another-page',
        'x-request-id': '1',
        'content-length': '11', // in bytes
      },
      body: '{"id":"ä"}',
    });
    expect(answer).toMatchObject({ status: 200, headers: { 'x-repeated': 'one, two' } });
  });

  it('resolves with the response even if its status is an error', async () => {
    respond = sendNotFound;

    const answer = await sendHttp({ method: 'GET', url });

    expect({ status: answer.status, text: readText(answer) }).toEqual({ status: 404, text: 'nothing here' });
  });

  it('resolves with the uncompressed text of a compressed response', async () => {
    respond = sendCompressed;

    expect(readText(await sendHttp({ method: 'GET', url }))).toBe('uncompressed');
  });

  it('resolves with a response without content, even if that is declared as compressed', async () => {
    respond = (_, response) => response.writeHead(204, { 'Content-Encoding': 'gzip' }).end();

    const answer = await sendHttp({ method: 'GET', url });

    expect({ status: answer.status, text: readText(answer) }).toEqual({ status: 204, text: '' });
  });

  it('can be cancelled', async () => {
    respond = sendNothing;
    const control = new AbortController();
    setTimeout(() => control.abort(), 20);

    await expect(sendHttp({ method: 'GET', url }, control)).rejects.toThrow('canceled');
  });

  it('fails if it was cancelled before it was sent', async () => {
    respond = echo;

    const answer = sendHttp({ method: 'GET', url }, { signal: AbortSignal.abort() });

    await expect(answer).rejects.toThrow('canceled');
  });

  it('fails after its timeout', async () => {
    respond = sendNothing;

    const answer = sendHttp({ method: 'GET', url, timeout: 30 });

    await expect(answer).rejects.toThrow('timeout of 30 ms exceeded');
  });

  // Callers recognise a network error by its whole message.
  it.each<[string, RequestListener]>([
    ['the response is cut off', breakOff],
    ['the response never ends', (_, response) => pipeline(createReadStream('/dev/zero'), response, () => {})],
    ['redirects form a loop', (_, response) => response.writeHead(307, { Location: '/' }).end()],
  ])('fails with a network error if %s', async (_, listener) => {
    respond = listener;

    await expect(sendHttp({ method: 'GET', url })).rejects.toThrow(/^Network Error$/);
  });

  it.each([
    ['nothing listens on the port', 'http://127.0.0.1:1/'],
    ['the address is unreachable', 'http://192.0.2.1/'],
    ['the host is unknown', 'http://nobody.example/'],
  ])('fails with a network error if %s', async (_, wrongUrl) => {
    await expect(sendHttp({ method: 'GET', url: wrongUrl })).rejects.toThrow(/^Network Error$/);
  });

  it('discards data after its timeout that the device hasn’t read yet', async () => {
    const onError = vi.fn();
    const frozenLamp = createServer((socket) => void socket.on('error', onError));
    const lampUrl = `http://127.0.0.1:${await listen(frozenLamp, '127.0.0.1')}/`;

    const answer = sendHttp({ method: 'PUT', url: lampUrl, body: '{}', timeout: 100 });
    await expect(answer).rejects.toThrow('timeout');

    await vi.waitFor(() =>
      expect(onError).toHaveBeenCalledWith(expect.objectContaining({ code: 'ECONNRESET' })),
    );
  });
});

describe('a request that is redirected', () => {
  const headers = { Authorization: 'token', 'X-Other': '1' };

  it('doesn’t send its token to another host', async () => {
    respond = (request, response) => {
      if (request.url === '/moved') echo(request, response);
      else response.writeHead(302, { Location: `http://localhost:${port}/moved` }).end();
    };

    const request = readRequest(await sendHttp({ method: 'GET', url, headers }));

    expect(request.headers).toMatchObject({ host: `localhost:${port}`, 'x-other': '1' });
    expect(request.headers).not.toHaveProperty('authorization');
  });

  it('keeps its token on the same host, but becomes a GET, so that no form is sent twice', async () => {
    respond = (request, response) => {
      if (request.url === '/thanks') echo(request, response);
      else response.writeHead(303, { Location: '/thanks' }).end();
    };

    const request = readRequest(await sendHttp({ method: 'POST', url, headers, body: 'form' }));

    expect(request).toMatchObject({ method: 'GET', headers: { authorization: 'token' }, body: '' });
  });
});

describe('a download', () => {
  const send3Megabytes: RequestListener = (_, response) =>
    response.writeHead(200, { 'Content-Length': 3e6 }).end(Buffer.alloc(3e6, 'x'));

  beforeEach(() => documents.write('pictures/lamp', 'old'));

  it('replaces the old file', async () => {
    respond = send3Megabytes;

    expect(await downloadFile({ method: 'GET', url }, 'pictures/lamp')).toEqual({ status: 200, bytes: 3e6 });

    expect(await documents.read('pictures/lamp')).toHaveLength(3e6);
  });

  it('stores a compressed file uncompressed, in a new folder if necessary', async () => {
    respond = sendCompressed;

    await downloadFile({ method: 'GET', url }, 'new-folder/text');

    expect(await documents.readText('new-folder/text')).toBe('uncompressed');
  });

  it('reports its progress', async () => {
    respond = send3Megabytes;
    const progress: number[] = [];

    await downloadFile({ method: 'GET', url }, 'pictures/lamp', {
      onProgress: (received, total) => progress.push(received / total!),
    });

    expect(progress.at(-1)).toBe(1);
    expect(progress).toEqual(progress.toSorted((one, other) => one - other));
  });

  async function expectOldFile(): Promise<void> {
    expect(await documents.readText('pictures/lamp')).toBe('old');
    expect(await readdir(join(phone.folder, 'incoming'))).toEqual([]);
  }

  it('keeps the old file if the server has no new one', async () => {
    respond = sendNotFound;

    expect(await downloadFile({ method: 'GET', url }, 'pictures/lamp')).toEqual({ status: 404, bytes: 0 });

    await expectOldFile();
  });

  it.each<[string, RequestListener]>([
    ['is cut off', breakOff],
    ['of unknown length is cut off', (_, response) => response.write('half', () => response.destroy())],
  ])('keeps the old file if the new one %s', async (_, listener) => {
    respond = listener;

    await expect(downloadFile({ method: 'GET', url }, 'pictures/lamp')).rejects.toThrow(/^Network Error$/);

    await expectOldFile();
  });

  it('keeps the old file if the new one takes too long', async () => {
    respond = sendNothing;

    const download = downloadFile({ method: 'GET', url, timeout: 50 }, 'pictures/lamp');
    await expect(download).rejects.toThrow('timeout of 50 ms exceeded');

    await expectOldFile();
  });

  it.each([
    ['outside the documents folder', '../x', 'documents folder'],
    ['that is a folder', 'pictures', 'EISDIR'],
  ])('reports a path %s', async (_, path, error) => {
    respond = (_request, response) => response.end('new');

    await expect(downloadFile({ method: 'GET', url }, path)).rejects.toThrow(error);
  });
});
