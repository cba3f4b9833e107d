import { once } from 'node:events';
import { setTimeout as sleep } from 'node:timers/promises';
import { Worker } from 'node:worker_threads';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import type { Documents } from './documents.ts';
import type { Incoming } from './durableFiles.ts';
import { createHttp } from './http.ts';
import { createPage, openNetwork } from './testing/createPage.ts';

let server: Worker;
let url: string;
beforeEach(async () => {
  server = new Worker(SERVER, { eval: true });
  const [port] = await once(server, 'message');
  url = `http://127.0.0.1:${port}`;
});
afterEach(() => server.terminate());

describe('after a sleep that was longer than the timeout', () => {
  it('a response that arrived in time is returned', async () => {
    const answered = http.httpRequest(1, { method: 'GET', url: `${url}/after-300-ms`, timeout: 1000 });

    await sleepLikePhone(2500);

    expect(new TextDecoder().decode((await answered).body)).toBe('here');
  });

  it('a request without a response fails', async () => {
    const unanswered = http.httpRequest(1, { method: 'GET', url: `${url}/silent`, timeout: 1000 });
    const failure = expect(unanswered).rejects.toThrow('timeout of 1000 ms exceeded');

    await sleepLikePhone(2500);

    await failure;
  });
});

it('an HTML page that is returned in place of a file is not stored', async () => {
  const download = http.httpDownload(1, { method: 'GET', url: `${url}/page` }, 'sound1.mp3');

  await expect(download).rejects.toThrow('Network Error');
  expect(incoming.newPath).not.toHaveBeenCalled();
});

/** Runs in a worker, so that it still answers while the phone sleeps. */
const SERVER = `
  const { parentPort } = require('node:worker_threads');
  const server = require('node:http').createServer((request, response) => {
    if (request.url === '/after-300-ms') setTimeout(() => response.end('here'), 300);
    if (request.url === '/page') response.writeHead(200, { 'Content-Type': 'text/html' }).end('a page');
  });
  server.listen(0, '127.0.0.1', () => parentPort.postMessage(server.address().port));
`;

const incoming = { newPath: vi.fn() } as Partial<Incoming> as Incoming;
const { calls: http } = createHttp(
  { phoneAddress: '127.0.0.1', hosts: openNetwork },
  { locate: async () => '' } as Partial<Documents> as Documents,
  incoming,
  createPage({}),
);

/** Blocks this process once the request has been sent. Afterwards, timers run first, before responses are read. */
async function sleepLikePhone(milliseconds: number) {
  await sleep(100);
  await new Promise(setImmediate);
  Atomics.wait(new Int32Array(new SharedArrayBuffer(4)), 0, 0, milliseconds);
}
