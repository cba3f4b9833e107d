import { once } from 'node:events';
import { pack, unpack } from 'msgpackr';
import createMulticastDns from 'multicast-dns';
import { afterAll, beforeAll, describe, expect, it, onTestFinished, vi } from 'vitest';
import type { WebSocket } from 'ws';
import { type PhoneWithApp, startPhoneWithApp } from './testing/startPhoneWithApp.ts';

// The app's page calls the phone over a WebSocket. Messages are packed objects with short names:
//
//     { t: 'q', i: 'any-call', m: 'mdnsScan', a: ['_http._tcp'] }    calls a method (m) with these arguments (a)
//     { i: 'any-call', r: … }                                        answers the call with this id (i), and its result (r)

let phone: PhoneWithApp;
beforeAll(async () => {
  phone = await startPhoneWithApp();
});
afterAll(() => phone.close());

async function openPage(name: string): Promise<WebSocket> {
  const page = phone.connect(name);
  onTestFinished(() => page.terminate());
  await once(page, 'open');
  return page;
}

/** Resolves to the next message from the phone. Rejects if none arrives within 30 seconds. */
async function receive(page: WebSocket) {
  const [bytes] = await once(page, 'message', { signal: AbortSignal.timeout(30_000) });
  return unpack(bytes);
}

/** Resolves to the result. Rejects if the phone sends anything else first. */
async function call(page: WebSocket, method: string, ...args: unknown[]) {
  page.send(pack({ t: 'q', i: 'any-call', m: method, a: args }));
  const answer = await receive(page);
  expect(answer).toMatchObject({ i: 'any-call' });
  return answer.r;
}

describe('the phone still answers a page of the app that has sent', () => {
  it.each([
    ['a text', 'no bytes'],
    ['bytes in another format', Buffer.from([0xc1, 0xff, 0xd9])],
    ['an empty message', pack(null)],
    ['a number', pack(7)],
    ['a call without a method', pack({ t: 'q' })],
    ['arguments that are no list', pack({ t: 'q', m: 'tcpWrite', a: 5 })],
    ['a request without a URL', pack({ t: 'q', m: 'httpRequest', a: [] })],
  ])('%s', async (_what, invalidMessage) => {
    vi.spyOn(console, 'error').mockReturnValue(); // the phone logs each invalid message
    const page = await openPage('any-page');

    page.send(invalidMessage);

    expect(await call(page, 'facts')).toMatchObject({ hasCamera: true });
  });
});

// The phone serves only one page at a time: the one that was opened last.
it('a new page still finds lamps when the old page disconnects late', async () => {
  const LAMPS = `_next${process.pid}._tcp`; // no other lamp on this machine has this type
  const oldPage = await openPage('old-page');
  await call(oldPage, 'mdnsScan', LAMPS);
  oldPage.pause(); // so it stays connected when the phone begins to serve the new page
  const newPage = await openPage('new-page');
  await call(newPage, 'mdnsScan', LAMPS);

  oldPage.terminate(); // ends the search of the old page, but must not end that of the new one
  startAnsweringLamp(LAMPS);

  expect(await receive(newPage)).toMatchObject({ m: 'mdnsFound', a: [LAMPS, { port: 3333 }] });
});

/** Starts a lamp that answers all searches over mDNS until the test ends. It sends everything at once. */
function startAnsweringLamp(type: string) {
  const lamp = createMulticastDns({ interface: '127.0.0.1', bind: '0.0.0.0' });
  onTestFinished(() => void lamp.destroy());
  const name = `Lamp.${type}.local`;
  lamp.on('query', () =>
    lamp.respond([
      { name: `${type}.local`, type: 'PTR', ttl: 120, data: name },
      { name, type: 'SRV', ttl: 120, data: { port: 3333, target: 'lamp.local' } },
      { name, type: 'TXT', ttl: 120, data: [] },
      { name: 'lamp.local', type: 'A', ttl: 120, data: '127.0.20.7' },
    ]),
  );
}
