import { createReadStream } from 'node:fs';
import { createServer as createHttpServer, type RequestListener } from 'node:http';
import { createServer } from 'node:net';
import { pipeline } from 'node:stream';
import { gzipSync } from 'node:zlib';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { listen } from '../../phone/testing/listen';
import { type HttpAnswer, sendHttp } from './http';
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

  const compressed = { 'Content-Encoding': 'gzip' };

  it.each([
    ['is an error', { status: 404, headers: {}, content: 'nothing here', text: 'nothing here' }],
    [
      'is compressed',
      { status: 200, headers: compressed, content: gzipSync('long text'), text: 'long text' },
    ],
    ['is empty, but declared as compressed', { status: 204, headers: compressed, content: '', text: '' }],
  ])('resolves with a response that %s', async (_, { status, headers, content, text }) => {
    respond = (_request, response) => response.writeHead(status, headers).end(content);

    const answer = await sendHttp({ method: 'GET', url });

    expect({ status: answer.status, text: readText(answer) }).toEqual({ status, text });
  });

  it('can be cancelled', async () => {
    respond = () => {}; // sends nothing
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
    respond = () => {}; // sends nothing

    const answer = sendHttp({ method: 'GET', url, timeout: 30 });

    await expect(answer).rejects.toThrow('timeout of 30 ms exceeded');
  });

  // Callers recognise a network error by its whole message.
  it.each<[string, RequestListener]>([
    [
      'is cut off',
      (_, response) =>
        response.writeHead(200, { 'Content-Length': 100 }).write('half', () => response.destroy()),
    ],
    ['never ends', (_, response) => pipeline(createReadStream('/dev/zero'), response, () => {})],
    ['redirects in a loop', (_, response) => response.writeHead(307, { Location: '/' }).end()],
  ])('fails with a network error if the response %s', async (_, listener) => {
    respond = listener;

    await expect(sendHttp({ method: 'GET', url })).rejects.toThrow(/^Network Error$/);
  });

  it.each([
    ['nothing listens on the port', 'http://127.0.0.1:1/'],
    ['the address is unreachable', 'http://192.0.2.1/'],
    ['the host is unknown', 'http://nobody.example/'],
  ])('fails with a network error if no server responds because %s', async (_, wrongUrl) => {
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
