import { once } from 'node:events';
import { mkdtemp, readdir, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { Worker } from 'node:worker_threads';
import { afterAll, beforeAll, describe, expect, it } from 'vitest';
import type { PhoneCalls } from './calls.ts';
import { openDocuments } from './documents.ts';
import { openIncoming } from './durableFiles.ts';
import { createHttp } from './http.ts';
import { createPage, openNetwork } from './testing/createPage.ts';
import { sleepLikePhone } from './testing/sleepLikePhone.ts';

// The phone sends the app's HTTP requests. Here, they go to a small cloud, in which each path says how it is answered.

let cloud: Worker;
let cloudUrl: string;
let phone: Pick<PhoneCalls, 'httpRequest' | 'httpDownload'>;
let folder: string;
beforeAll(async () => {
  ({ cloud, cloudUrl } = await startCloud());
  folder = await mkdtemp(join(tmpdir(), 'http-'));
  phone = await startPhone(folder);
});
afterAll(async () => {
  await cloud.terminate();
  await rm(folder, { recursive: true });
});

// An answer that arrives while the phone sleeps is only read when the phone wakes up. By then, the timeout has passed.
// `sleepLikePhone` blocks this thread, but not the cloud's.
describe('a request whose timeout passes while the phone sleeps', () => {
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

it('a download stores nothing if a hotel’s Wi-Fi sends its login page in place of the sound', async () => {
  const download = downloadTo('sound.mp3', '/sound-behind-login-page');

  await expect(download).rejects.toThrow('Network Error'); // the app's word for all failures except timeouts
  expect(await readdir(join(folder, 'documents'))).toEqual([]);
});

async function startCloud() {
  const cloud = new Worker(new URL('./testing/cloudInThread.mjs', import.meta.url));
  const [port] = await once(cloud, 'message');
  return { cloud, cloudUrl: `http://127.0.0.1:${port}` };
}

async function startPhone(folder: string) {
  const incoming = await openIncoming(join(folder, 'incoming')); // unfinished downloads
  const documents = await openDocuments(join(folder, 'documents'), incoming);
  const network = { phoneAddress: '127.0.0.1', hosts: openNetwork };
  return createHttp(network, documents, incoming, createPage({})).calls;
}

async function request(path: string, { timeout }: { timeout: number }): Promise<string> {
  const { body } = await phone.httpRequest(1, { method: 'GET', url: cloudUrl + path, timeout });
  return new TextDecoder().decode(body);
}

function downloadTo(document: string, path: string) {
  return phone.httpDownload(2, { method: 'GET', url: cloudUrl + path }, document);
}
