import { once } from 'node:events';
import { pack, unpack } from 'msgpackr';
import createMulticastDns from 'multicast-dns';
import { afterAll, beforeAll, describe, expect, it, onTestFinished, vi } from 'vitest';
import { WebSocket } from 'ws';
import { type PhoneWithApp, startPhoneWithApp } from './testing/startPhoneWithApp.ts';

// The app's page connects to the phone with a WebSocket. Other pages in the same browser must not.

let phone: PhoneWithApp;
beforeAll(async () => {
  phone = await startPhoneWithApp();
});
afterAll(() => phone.close());

describe('a page can connect', () => {
  it.each([
    ['if the phone has served it', {}],
    ['through a forwarded port', { Origin: 'http://localhost:8080', Host: 'localhost:8080' }],
    // Such forwarders pass their name on in the header `X-Forwarded-Host`.
    [
      'through a forwarder with a name of its own',
      { Origin: 'https://home.example', 'X-Forwarded-Host': 'home.example' },
    ],
  ])('%s', async (_where, headers) => {
    expect(await tryToConnect({ headers })).toBe('connected');
  });
});

describe('a page can’t connect', () => {
  it.each([
    ['from another website', { Origin: 'http://evil.example' }],
    ['from another port', { Origin: 'http://127.0.0.1:1' }],
    ['from a local file', { Origin: 'null' }],
    ['through a foreign name for this machine', { Origin: 'http://evil.example', Host: 'evil.example' }],
    [
      'through a forwarder without HTTPS',
      { Origin: 'http://home.example', 'X-Forwarded-Host': 'home.example' },
    ],
    [
      'from another website through a forwarder',
      { Origin: 'https://evil.example', 'X-Forwarded-Host': 'home.example' },
    ],
  ])('%s', async (_where, headers) => {
    expect(await tryToConnect({ headers })).toBe('refused with 403');
  });

  it.each([
    ['wrong', 'x'.repeat(32)],
    ['short', 'x'],
  ])('with a %s token', async (_what, token) => {
    expect(await tryToConnect({ token })).toBe('refused with 403');
  });
});

// Messages are packed objects with short names. A call has the type "q", an id, a method and its arguments (a). The answer
// has the same id, and the result (r).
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

/** Connects like the page that the phone has served, except for these headers and this token. */
function connect(name: string, { headers = {}, token = phone.token } = {}): WebSocket {
  const host = `127.0.0.1:${phone.port}`;
  const socket = new WebSocket(`ws://${host}/phone?page=${name}`, ['phone', token], {
    headers: { Origin: `http://${host}`, ...headers },
  });
  onTestFinished(() => socket.terminate());
  return socket;
}

async function tryToConnect(differences: { headers?: object; token?: string }) {
  const socket = connect('any-page', differences);
  const outcome = await Promise.race([
    once(socket, 'open').then(() => 'connected'),
    once(socket, 'unexpected-response').then(([, answer]) => `refused with ${answer.statusCode}`),
  ]);
  socket.on('error', () => {}); // closing a refused connection causes one
  return outcome;
}

async function openPage(name: string): Promise<WebSocket> {
  const page = connect(name);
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

/** Starts a lamp that answers all searches over mDNS until the test ends. */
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
