import { once } from 'node:events';
import { mkdtemp, readdir, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import { Worker } from 'node:worker_threads';
import { afterAll, beforeAll, describe, expect, it } from 'vitest';
import type { PhoneCalls } from './calls.ts';
import { openDocuments } from './documents.ts';
import { openIncoming } from './durableFiles.ts';
import { createHttp } from './http.ts';
import { createPage, openNetwork } from './testing/createPage.ts';

// The phone sends HTTP requests for the app. Here, it sends them to a small cloud with three paths, which is at the end of the
// file.

let cloud: Worker;
let cloudUrl: string;
let phone: Pick<PhoneCalls, 'httpRequest' | 'httpDownload'>;
let folder: string;
beforeAll(async () => {
  cloud = new Worker(CLOUD, { eval: true });
  const [port] = await once(cloud, 'message');
  cloudUrl = `http://127.0.0.1:${port}`;

  folder = await mkdtemp(join(tmpdir(), 'http-'));
  const incoming = await openIncoming(join(folder, 'incoming'));
  const documents = await openDocuments(join(folder, 'documents'), incoming);
  const network = { phoneAddress: '127.0.0.1', hosts: openNetwork };
  phone = createHttp(network, documents, incoming, createPage({})).calls;
});
afterAll(async () => {
  await cloud.terminate();
  await rm(folder, { recursive: true });
});

describe('a phone that sleeps longer than the timeout of its request', () => {
  it('still gets an answer that arrived in time', async () => {
    const answer = request('/answers-after-300-ms', { timeout: 1000 });

    await sleepLikePhone(2500);

    expect(await answer).toBe('hello');
  });

  it('reports a timeout if no answer has arrived', async () => {
    const error = request('/never-answers', { timeout: 1000 }).catch(({ message }: Error) => message);

    await sleepLikePhone(2500);

    expect(await error).toBe('timeout of 1000 ms exceeded');
  });
});

it('the login page of a hotel’s Wi-Fi is not stored in place of a sound', async () => {
  const download = phone.httpDownload(1, { method: 'GET', url: `${cloudUrl}/sound.mp3` }, 'sound.mp3');

  await expect(download).rejects.toThrow('Network Error'); // the app's word for all failures except timeouts
  expect(await readdir(join(folder, 'documents'))).toEqual([]);
});

/** A cloud that runs in a thread of its own, so that it still answers while the phone sleeps. */
const CLOUD = `
  const { parentPort } = require('node:worker_threads');
  const cloud = require('node:http').createServer((request, response) => {
    if (request.url === '/answers-after-300-ms') setTimeout(() => response.end('hello'), 300);
    if (request.url === '/never-answers') return;
    if (request.url === '/sound.mp3')
      response.writeHead(200, { 'Content-Type': 'text/html' }).end('Please log in to the hotel’s Wi-Fi');
  });
  cloud.listen(0, '127.0.0.1', () => parentPort.postMessage(cloud.address().port));
`;

async function request(path: string, { timeout }: { timeout: number }): Promise<string> {
  const { body } = await phone.httpRequest(1, { method: 'GET', url: cloudUrl + path, timeout });
  return new TextDecoder().decode(body);
}

/**
 * Blocks the phone's process once its request has been sent, as a sleep does. After the phone has woken up, overdue timers
 * run first, and only then does it read the answers that have arrived in the meantime.
 */
async function sleepLikePhone(milliseconds: number) {
  await sleep(100); // the request is sent
  await new Promise(setImmediate);
  Atomics.wait(new Int32Array(new SharedArrayBuffer(4)), 0, 0, milliseconds); // blocks, unlike a timer
}
