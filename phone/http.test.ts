import { once } from 'node:events';
import { setTimeout as sleep } from 'node:timers/promises';
import { Worker } from 'node:worker_threads';
import { afterEach, beforeEach, expect, it } from 'vitest';
import { createHttp } from './http.ts';

/** Runs in a worker, so that it still answers while the phone sleeps. */
const SERVER = `
  const { parentPort } = require('node:worker_threads');
  const server = require('node:http').createServer((request, response) => {
    if (request.url === '/file') response.writeHead(200, { 'Content-Type': 'text/html' });
    if (request.url !== '/silent') setTimeout(() => response.end('here'), 300);
  });
  server.listen(0, '127.0.0.1', () => parentPort.postMessage(server.address().port));
`;

let server: Worker;
let url: string;
beforeEach(async () => {
  server = new Worker(SERVER, { eval: true });
  const [port] = await once(server, 'message');
  url = `http://127.0.0.1:${port}`;
});
afterEach(() => server.terminate());

function openHttp() {
  const hosts = { reach: async (host: string) => host };
  const network = { phoneAddress: '127.0.0.1', hosts } as unknown as Parameters<typeof createHttp>[0];
  return createHttp(network, { locate: async () => '' } as never, {} as never, {} as never).calls;
}

const fallAsleep = (milliseconds: number) =>
  Atomics.wait(new Int32Array(new SharedArrayBuffer(4)), 0, 0, milliseconds);

it('after a sleep, returns a response that arrived in time and lets the other request time out', async () => {
  const calls = openHttp();
  const ask = (id: number, path: string) =>
    calls.httpRequest(id, { method: 'GET', url: url + path, timeout: 1000 });
  const [answered, silent] = [ask(1, '/'), ask(2, '/silent')];
  const outcome = expect(silent).rejects.toThrow('timeout of 1000 ms exceeded');
  await sleep(100);
  await new Promise(setImmediate); // makes timers run first after the sleep, before responses are read
  fallAsleep(2500);
  expect(new TextDecoder().decode((await answered).body)).toBe('here');
  await outcome;
});

it('rejects an HTML page that is returned in place of a file', async () => {
  const download = openHttp().httpDownload(1, { method: 'GET', url: `${url}/file` }, 'sound1.mp3');
  await expect(download).rejects.toThrow('Network Error');
});
