import { type ChildProcess, fork } from 'node:child_process';
import { once } from 'node:events';
import { mkdtemp, readdir, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import { afterAll, beforeAll, expect, it } from 'vitest';
import type { PhoneCalls } from './calls.ts';
import { openDocuments } from './documents.ts';
import { openIncoming } from './durableFiles.ts';
import { createHttp } from './http.ts';
import { createPage, openNetwork } from './testing/createPage.ts';

// The phone sends the app's HTTP requests. Here, they go to a small cloud (`smallCloud.ts`), in which each path
// says how it is answered.

let cloud: ChildProcess;
let cloudUrl: string;
let phone: Pick<PhoneCalls, 'httpRequest' | 'httpDownload'>;
let folder: string;
beforeAll(async () => {
  cloud = fork('phone/testing/smallCloud.ts', { execArgv: ['--import', 'tsx'] });
  const failedStart = once(cloud, 'exit').then(([code]) => {
    throw new Error(`The cloud ended with code ${code} before it sent its port`);
  });
  const [port] = await Promise.race([once(cloud, 'message'), failedStart]);
  cloudUrl = `http://127.0.0.1:${port}`;
  folder = await mkdtemp(join(tmpdir(), 'http-'));
  phone = await startPhone(folder);
});
afterAll(async () => {
  cloud.kill();
  await rm(folder, { recursive: true });
});

const REQUEST_ID = 1;
const TIMEOUT = 1000;
/** The phone recognises a sleep by a timeout that comes a second late. A tenth of a second more is a margin for the timers. */
const RECOGNISED_SLEEP = TIMEOUT + 1100;

async function request(path: string): Promise<string> {
  const options = { method: 'GET', url: cloudUrl + path, timeout: TIMEOUT };
  const { body } = await phone.httpRequest(REQUEST_ID, options);
  return new TextDecoder().decode(body);
}

it('an answer counts if it arrived in time while the phone was asleep', async () => {
  const answer = request('/answers-after-300-ms');

  await sleepLikePhone(RECOGNISED_SLEEP);

  expect(await answer).toBe('hello');
});

it('a request times out if no answer arrived while the phone was asleep', async () => {
  const error = request('/never-answers').catch(({ message }: Error) => message);

  await sleepLikePhone(RECOGNISED_SLEEP);

  expect(await error).toBe('timeout of 1000 ms exceeded');
});

it('a download stores nothing if a hotel’s Wi-Fi sends its login page instead', async () => {
  const options = { method: 'GET', url: `${cloudUrl}/sound-behind-login-page` };

  const download = phone.httpDownload(REQUEST_ID, options, 'sound.mp3');

  await expect(download).rejects.toThrow('Network Error');
  expect(await readdir(join(folder, 'documents'))).toEqual([]);
});

async function startPhone(folder: string) {
  const incoming = await openIncoming(join(folder, 'incoming')); // unfinished downloads
  const documents = await openDocuments(join(folder, 'documents'), incoming);
  const network = { phoneAddress: '127.0.0.1', hosts: openNetwork };
  return createHttp(network, documents, incoming, createPage({})).calls;
}

/**
 * Blocks this thread once it has sent its requests, as a phone's sleep does. After the sleep, Node first runs overdue
 * timers, and only then reads what has arrived from the network.
 */
async function sleepLikePhone(milliseconds: number) {
  await sleep(100); // the requests are sent
  await new Promise(setImmediate); // Node runs timers next, and reads from the network after that
  const neverChanged = new Int32Array(new SharedArrayBuffer(4));
  Atomics.wait(neverChanged, 0, 0, milliseconds); // waits for a change of the first number
}
