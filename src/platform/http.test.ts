import { once } from 'node:events';
import { readdir } from 'node:fs/promises';
import { createServer as createHttpServer, type IncomingMessage, type ServerResponse } from 'node:http';
import { type AddressInfo, createServer } from 'node:net';
import { join } from 'node:path';
import { gzipSync } from 'node:zlib';
import { afterAll, beforeAll, beforeEach, describe, expect, it, vi } from 'vitest';
import { documents } from './documents';
import { downloadFile, type HttpAnswer, sendHttp } from './http';
import { startTestPhone, type TestPhone } from './testing/startTestPhone';

let phone: TestPhone;
let server: Awaited<ReturnType<typeof startWebServer>>;
beforeAll(async () => {
  server = await startWebServer();
  phone = await startTestPhone();
});
afterAll(async () => {
  await phone.close();
  server.close();
});

const get = (path: string) => ({ method: 'GET', url: server.url + path });
const readText = ({ body }: HttpAnswer) => new TextDecoder().decode(body);
/** Returns the request that has reached the path "/echo". */
const readRequest = (answer: HttpAnswer) => JSON.parse(readText(answer));

describe('a request', () => {
  it('is sent by the phone with all its headers, whatever a browser would allow', async () => {
    const answer = await sendHttp({
      method: 'DELETE',
      url: `${server.url}/echo`,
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

  it.each([
    ['with an error status', '/not-found', { status: 404, text: 'nothing here' }],
    ['that is compressed', '/compressed', { status: 200, text: 'uncompressed' }],
    ['without content', '/no-content', { status: 204, text: '' }],
  ])('resolves with a response %s', async (_, path, expected) => {
    const answer = await sendHttp(get(path));

    expect({ status: answer.status, text: readText(answer) }).toEqual(expected);
  });

  it('can be cancelled', async () => {
    const control = new AbortController();
    setTimeout(() => control.abort(), 20);

    await expect(sendHttp(get('/no-answer'), control)).rejects.toThrow('canceled');
  });

  it('fails if it was cancelled before it was sent', async () => {
    await expect(sendHttp(get('/echo'), { signal: AbortSignal.abort() })).rejects.toThrow('canceled');
  });

  it('fails after its timeout', async () => {
    const answer = sendHttp({ ...get('/no-answer'), timeout: 30 });

    await expect(answer).rejects.toThrow('timeout of 30 ms exceeded');
  });

  it.each([
    ['the response is cut off', () => `${server.url}/cut-off`],
    ['the response never ends', () => `${server.url}/endless`],
    ['redirects form a loop', () => `${server.url}/redirect-loop`],
    ['nothing listens on the port', () => 'http://127.0.0.1:1/'],
    ['the address is unreachable', () => 'http://192.0.2.1/'],
    ['the host is unknown', () => 'http://nobody.example/'],
  ])('fails with a network error if %s', async (_, getUrl) => {
    // Callers recognise the error by its whole message.
    await expect(sendHttp({ method: 'GET', url: getUrl() })).rejects.toThrow(/^Network Error$/);
  });

  it('discards data after its timeout that the device hasn’t read yet', async () => {
    const onError = vi.fn();
    const frozenLamp = createServer((socket) => void socket.on('error', onError)).listen(0, '127.0.0.1');
    await once(frozenLamp, 'listening');
    const url = `http://127.0.0.1:${(frozenLamp.address() as AddressInfo).port}/`;

    await expect(sendHttp({ method: 'PUT', url, body: '{}', timeout: 100 })).rejects.toThrow('timeout');

    await vi.waitFor(() =>
      expect(onError).toHaveBeenCalledWith(expect.objectContaining({ code: 'ECONNRESET' })),
    );
    frozenLamp.close();
  });
});

/** The test's web server redirects these requests to its path "/echo", which describes the request that it gets. */
describe('a request that is redirected', () => {
  const headers = { Authorization: 'token', 'X-Other': '1' };

  it('doesn’t send its token to another host', async () => {
    const request = readRequest(await sendHttp({ ...get('/other-host'), headers }));

    expect(request.headers).toMatchObject({ host: `localhost:${server.port}`, 'x-other': '1' });
    expect(request.headers).not.toHaveProperty('authorization');
  });

  it('keeps its token on the same host, but becomes a GET, so that no form is sent twice', async () => {
    const form = { method: 'POST', url: `${server.url}/after-post`, headers, body: 'form' };

    const request = readRequest(await sendHttp(form));

    expect(request).toMatchObject({ method: 'GET', headers: { authorization: 'token' }, body: '' });
  });
});

describe('a download', () => {
  beforeEach(() => documents.write('pictures/lamp', 'old'));

  it('replaces the old file', async () => {
    expect(await downloadFile(get('/3-megabytes'), 'pictures/lamp')).toEqual({ status: 200, bytes: 3e6 });

    expect(await documents.read('pictures/lamp')).toHaveLength(3e6);
  });

  it('creates the folder that it needs', async () => {
    await downloadFile(get('/compressed'), 'new-folder/text');

    expect(await documents.readText('new-folder/text')).toBe('uncompressed');
  });

  it('reports its progress', async () => {
    const progress: number[] = [];
    await downloadFile(get('/3-megabytes'), 'pictures/lamp', {
      onProgress: (received, total) => progress.push(received / total!),
    });

    expect(progress.at(-1)).toBe(1);
    expect(progress).toEqual(progress.toSorted((one, other) => one - other));
  });

  it('keeps the old file if the server has no new one', async () => {
    expect(await downloadFile(get('/not-found'), 'pictures/lamp')).toEqual({ status: 404, bytes: 0 });

    await expectOldFile();
  });

  it.each([
    ['is cut off', { path: '/cut-off', timeout: undefined, error: /^Network Error$/ }],
    [
      'of unknown length is cut off',
      { path: '/cut-off-without-length', timeout: undefined, error: /^Network Error$/ },
    ],
    ['takes too long', { path: '/no-answer', timeout: 50, error: 'timeout of 50 ms exceeded' }],
  ])('keeps the old file if the new one %s', async (_, { path, timeout, error }) => {
    await expect(downloadFile({ ...get(path), timeout }, 'pictures/lamp')).rejects.toThrow(error);

    await expectOldFile();
  });

  async function expectOldFile(): Promise<void> {
    expect(await documents.readText('pictures/lamp')).toBe('old');
    expect(await readdir(join(phone.folder, 'incoming'))).toEqual([]);
  }

  it('reports a path outside the documents folder', async () => {
    await expect(downloadFile(get('/compressed'), '../x')).rejects.toThrow('documents folder');
  });

  it('reports a path that is a folder', async () => {
    await expect(downloadFile(get('/compressed'), 'pictures')).rejects.toThrow('EISDIR');
  });
});

/** Starts a web server that has a path for each kind of answer that an app may get. */
async function startWebServer() {
  const answers: Record<string, (request: IncomingMessage, response: ServerResponse) => unknown> = {
    '/echo': echo,
    '/not-found': (_, response) => response.writeHead(404).end('nothing here'),
    '/no-answer': () => {},
    '/compressed': (_, response) =>
      response.writeHead(200, { 'Content-Encoding': 'gzip' }).end(gzipSync('uncompressed')),
    '/no-content': (_, response) => response.writeHead(204, { 'Content-Encoding': 'gzip' }).end(),
    '/cut-off': (_, response) =>
      response.writeHead(200, { 'Content-Length': 100 }).write('half', () => response.destroy()),
    '/cut-off-without-length': (_, response) => response.write('half', () => response.destroy()),
    '/other-host': (_, response) =>
      response.writeHead(302, { Location: `http://localhost:${port}/echo` }).end(),
    '/after-post': (_, response) => response.writeHead(303, { Location: '/echo' }).end(),
    '/redirect-loop': (_, response) => response.writeHead(307, { Location: '/redirect-loop' }).end(),
    '/endless': sendEndlessly,
    '/3-megabytes': (_, response) =>
      response.writeHead(200, { 'Content-Length': 3e6 }).end(Buffer.alloc(3e6, 'x')),
  };
  const server = createHttpServer((request, response) => answers[request.url ?? '']?.(request, response));
  server.listen(0, '127.0.0.1');
  await once(server, 'listening');
  const { port } = server.address() as AddressInfo;
  return {
    url: `http://127.0.0.1:${port}`,
    port,
    close() {
      server.closeAllConnections();
      server.close();
    },
  };
}

/** Answers with a description of the request. */
async function echo(request: IncomingMessage, response: ServerResponse): Promise<void> {
  let body = '';
  for await (const part of request) body += part;
  const { method, headers, socket } = request;
  response.setHeader('X-Repeated', ['one', 'two']);
  response.end(JSON.stringify({ method, headers, body, sender: socket.remoteAddress }));
}

function sendEndlessly(_request: IncomingMessage, response: ServerResponse): void {
  const block = Buffer.alloc(1e6);
  const write = () => {
    while (!response.destroyed && response.write(block));
  };
  response.on('drain', write);
  write();
}
