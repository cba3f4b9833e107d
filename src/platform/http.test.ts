import { once } from 'node:events';
import { readdir } from 'node:fs/promises';
import { createServer, type IncomingMessage, type ServerResponse } from 'node:http';
import { type AddressInfo, createServer as createTcpServer } from 'node:net';
import { join } from 'node:path';
import { gzipSync } from 'node:zlib';
import { afterAll, beforeAll, describe, expect, it, vi } from 'vitest';
import { documents } from './documents';
import { downloadFile, sendHttp } from './http';
import { startTestPhone, type TestPhone } from './testing/startTestPhone';

const HOST = '127.0.0.1';
const text = (content: Uint8Array) => new TextDecoder().decode(content);

const echo = async (request: IncomingMessage, response: ServerResponse) => {
  let body = '';
  for await (const part of request) body += part;
  const { method, url, headers, socket } = request;
  response.setHeader('X-Twice', ['a', 'b']);
  response.end(JSON.stringify({ method, url, headers, body, from: socket.remoteAddress }));
};

const ANSWERS: Record<string, (request: IncomingMessage, response: ServerResponse) => void> = {
  '/echo': echo,
  '/missing': (_, response) => void response.writeHead(404).end('nothing here'),
  '/silent': () => {},
  '/packed': (_, response) =>
    void response.writeHead(200, { 'Content-Encoding': 'gzip' }).end(gzipSync('unpacked')),
  '/empty': (_, response) => void response.writeHead(204, { 'Content-Encoding': 'gzip' }).end(),
  '/cut': (_, response) => {
    response.writeHead(200, { 'Content-Length': 100 }).write('half', () => response.destroy());
  },
  '/cut-chunks': (_, response) => {
    response.write('half', () => response.destroy());
  },
  '/away': (_, response) => void response.writeHead(302, { Location: `http://localhost:${port}/echo` }).end(),
  '/seen': (_, response) => void response.writeHead(303, { Location: '/echo' }).end(),
  '/round': (_, response) => void response.writeHead(307, { Location: '/round' }).end(),
  '/endless': (_, response) => {
    const block = Buffer.alloc(1e6);
    const write = () => {
      while (!response.destroyed && response.write(block));
    };
    response.on('drain', write);
    write();
  },
  '/big': (_, response) =>
    void response.writeHead(200, { 'Content-Length': 3e6 }).end(Buffer.alloc(3e6, 'x')),
};

const server = createServer((request, response) => ANSWERS[request.url ?? '']?.(request, response));
let port: number;
let phone: TestPhone;
const at = (path: string) => `http://${HOST}:${port}${path}`;
beforeAll(async () => {
  server.listen(0, HOST);
  await once(server, 'listening');
  port = (server.address() as AddressInfo).port;
  phone = await startTestPhone();
});
afterAll(async () => {
  await phone.close();
  server.closeAllConnections();
  server.close();
});

async function echoOf(request: Parameters<typeof sendHttp>[0]) {
  const answer = await sendHttp(request);
  return { ...JSON.parse(text(answer.body)), status: answer.status, answerHeaders: answer.headers };
}

describe('requests', () => {
  it('are sent by the phone with the given headers and body, whatever the method', async () => {
    const headers = { Authorization: 'abc', Origin: 'http://anywhere', 'X-Request-Id': '1' };
    const heard = await echoOf({ method: 'DELETE', url: at('/echo'), headers, body: '{"id":"ä"}' });
    expect(heard).toMatchObject({
      status: 200,
      method: 'DELETE',
      body: '{"id":"ä"}',
      from: phone.address,
      headers: {
        authorization: 'abc',
        origin: 'http://anywhere',
        'x-request-id': '1',
        'content-length': '11',
      },
      answerHeaders: { 'x-twice': 'a, b' },
    });
  });

  it.each([
    ['/missing', 404, 'nothing here'],
    ['/packed', 200, 'unpacked'],
    ['/empty', 204, ''],
  ])('resolve with any response: %s', async (path, status, body) => {
    const answer = await sendHttp({ method: 'GET', url: at(path) });
    expect([answer.status, text(answer.body)]).toEqual([status, body]);
  });

  it('fail with different errors after a network failure, a timeout and a cancellation', async () => {
    const get = { method: 'GET', url: at('/silent') };
    const control = new AbortController();
    const cancelled = sendHttp(get, control);
    setTimeout(() => control.abort(), 20);
    const outcomes = await Promise.allSettled([
      cancelled,
      sendHttp(get, { signal: AbortSignal.abort() }),
      sendHttp({ ...get, timeout: 30 }),
      sendHttp({ ...get, url: at('/cut') }),
      sendHttp({ ...get, url: `http://${HOST}:1/` }),
      sendHttp({ ...get, url: 'http://192.0.2.1/' }),
      sendHttp({ ...get, url: 'http://nobody.example/' }),
    ]);
    expect(outcomes.map((outcome) => outcome.status === 'rejected' && outcome.reason.message)).toEqual([
      'canceled',
      'canceled',
      'timeout of 30 ms exceeded',
      ...Array(4).fill('Network Error'),
    ]);
  });

  it('discard undelivered data after a timeout', async () => {
    const ended = vi.fn();
    const lamp = createTcpServer((socket) => void socket.on('error', ended)).listen(0, HOST);
    await once(lamp, 'listening');
    const url = `http://${HOST}:${(lamp.address() as AddressInfo).port}/`;
    await expect(sendHttp({ method: 'PUT', url, body: '{}', timeout: 100 })).rejects.toThrow('timeout');
    await vi.waitFor(() =>
      expect(ended).toHaveBeenCalledWith(expect.objectContaining({ code: 'ECONNRESET' })),
    );
    lamp.close();
  });

  it("give up an endless response before it fills the phone's memory", async () => {
    const answer = sendHttp({ method: 'GET', url: at('/endless') });
    await expect(answer).rejects.toThrow('Network Error');
  });

  it('follow redirects without sending the token to another host', async () => {
    const request = { url: at('/away'), headers: { Authorization: 'abc', 'X-Other': '1' } };
    const away = await echoOf({ ...request, method: 'GET' });
    expect(away.headers).toMatchObject({ host: `localhost:${port}`, 'x-other': '1' });
    expect(away.headers).not.toHaveProperty('authorization');
    const seen = await echoOf({ ...request, url: at('/seen'), method: 'POST', body: 'x' });
    expect(seen).toMatchObject({ method: 'GET', body: '', headers: { authorization: 'abc' } });
    await expect(sendHttp({ method: 'GET', url: at('/round') })).rejects.toThrow('Network Error');
  });
});

describe('downloads', () => {
  it('report their progress, and replace a file once they are complete', async () => {
    const steps: number[] = [];
    const answer = await downloadFile({ method: 'GET', url: at('/big') }, 'pictures/big', {
      onProgress: (received, total) => steps.push(received / (total ?? 0)),
    });
    expect(answer).toEqual({ status: 200, bytes: 3e6 });
    expect((await documents.read('pictures/big')).length).toBe(3e6);
    expect(steps.at(-1)).toBe(1);
    expect(steps).toEqual(steps.toSorted((a, b) => a - b));
  });

  it.each([
    ['/missing', { status: 404, bytes: 0 }],
    ['/cut', 'Network Error'],
    ['/cut-chunks', 'Network Error'],
    ['/silent', 'timeout of 50 ms exceeded'],
  ])('keep the old file when %s fails', async (path, outcome) => {
    await documents.write('picture', 'old');
    const timeout = path === '/silent' ? 50 : undefined;
    const download = downloadFile({ method: 'GET', url: at(path), timeout }, 'picture');
    expect(await download.catch((error) => error.message)).toEqual(outcome);
    expect(await documents.readText('picture')).toBe('old');
    expect(await readdir(join(phone.folder, 'incoming'))).toEqual([]);
  });

  it("report a path that can't be written, instead of a network error", async () => {
    const get = { method: 'GET', url: at('/packed') };
    await expect(downloadFile(get, '../x')).rejects.toThrow('documents folder');
    await documents.write('taken/x', 'x');
    await expect(downloadFile(get, 'taken')).rejects.toThrow('EISDIR');
  });
});
