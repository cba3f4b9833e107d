import { once } from 'node:events';
import { pack, unpack } from 'msgpackr';
import createMulticastDns from 'multicast-dns';
import { afterAll, beforeAll, describe, expect, it, vi } from 'vitest';
import type { WebSocket } from 'ws';
import { type PhoneWithApp, startPhoneWithApp } from './testing/startPhoneWithApp.ts';

// The app runs in a browser page, which can't open sockets or search the network itself. The phone, a separate process, does
// that for the page, and they talk over a WebSocket. Only one page at a time can use the phone: a new one takes it over.

let phone: PhoneWithApp;
beforeAll(async () => {
  phone = await startPhoneWithApp();
});
afterAll(() => phone.close());

describe('a page can connect', () => {
  it.each([
    ['if the phone has served it', {}], // the default headers are those of such a page
    ['through a forwarded port', { headers: { Origin: 'http://localhost:8080', Host: 'localhost:8080' } }],
    [
      'through a forwarder with HTTPS and a name of its own',
      { headers: { Origin: 'https://home.example', 'X-Forwarded-Host': 'home.example' } },
    ],
  ])('%s', async (_when, caller) => {
    expect(await tryToConnect(caller)).toBe('connected');
  });
});

describe('a page can’t connect', () => {
  it.each([
    ['from another origin', { headers: { Origin: 'http://evil.example' } }],
    ['from another port', { headers: { Origin: 'http://127.0.0.1:1' } }],
    ['from a local file, which has the origin "null"', { headers: { Origin: 'null' } }],
    [
      'from a foreign name that resolves to this machine',
      { headers: { Origin: 'http://evil.example', Host: 'evil.example' } },
    ],
    [
      'from another origin than the forwarder’s',
      { headers: { Origin: 'https://evil.example', 'X-Forwarded-Host': 'home.example' } },
    ],
    [
      'through a forwarder without HTTPS',
      { headers: { Origin: 'http://home.example', 'X-Forwarded-Host': 'home.example' } },
    ],
    ['with a wrong token', { token: 'x'.repeat(32) }],
    ['with a token of another length', { token: 'x' }],
  ])('%s', async (_when, caller) => {
    expect(await tryToConnect(caller)).toBe('refused with 403');
  });
});

describe('the phone ignores', () => {
  it.each([
    ['a text', 'no bytes'],
    ['bytes in another format', Buffer.from([0xc1, 0xff, 0xd9])],
    ['an empty message', pack(null)],
    ['a number', pack(7)],
    ['a call without a method', packCall({})],
    ['arguments that are no list', packCall({ method: 'tcpWrite', args: 5 })],
    ['a request without a URL', packCall({ method: 'httpRequest', args: [] })],
  ])('%s, and still answers the next call', async (_what, invalidMessage) => {
    const log = vi.spyOn(console, 'error').mockReturnValue(); // the phone logs what it ignores
    const page = phone.connect('any-page');
    await once(page, 'open');

    page.send(invalidMessage);

    expect(await call(page, 'facts')).toMatchObject({ hasCamera: true });
    log.mockRestore();
    page.terminate();
  });
});

// An old page may not notice that a new page has taken the phone over. Its connection then ends late, while the new page is
// already searching for the same type of lamp.
it('the late end of an old page’s connection doesn’t stop the search of the new page', async () => {
  const type = `_next${process.pid}._tcp`; // unlike that of any other lamp on this machine
  const oldPage = phone.connect('old-page');
  await once(oldPage, 'open');
  await call(oldPage, 'mdnsScan', type);

  oldPage.pause(); // reads nothing any more, so its connection stays open
  const newPage = phone.connect('new-page');
  await once(newPage, 'open');
  await call(newPage, 'mdnsScan', type);
  oldPage.terminate();

  const lamp = announceLamp(type);
  expect(await nextMessage(newPage)).toMatchObject({ method: 'mdnsFound', args: [type, { port: 3333 }] });
  newPage.terminate();
  lamp.destroy();
});

async function tryToConnect(caller: Parameters<PhoneWithApp['connect']>[1]): Promise<string> {
  const socket = phone.connect('any-page', caller);
  const outcome = await Promise.race([
    once(socket, 'open').then(() => 'connected'),
    once(socket, 'unexpected-response').then(([, answer]) => `refused with ${answer.statusCode}`),
  ]);
  socket.on('error', () => {}); // closing a refused connection causes one
  socket.terminate();
  return outcome;
}

/** Calls a method of the phone, and returns its result. */
async function call(page: WebSocket, method: string, ...args: unknown[]): Promise<unknown> {
  page.send(packCall({ id: 'any-call', method, args }));
  const answer = await nextMessage(page);
  expect(answer.id).toBe('any-call');
  return answer.result;
}

// Messages have fields with one letter. The type "q" is a call.
function packCall({ id, method, args }: { id?: string; method?: string; args?: unknown }) {
  return pack({ t: 'q', i: id, m: method, a: args });
}

async function nextMessage(page: WebSocket) {
  const [bytes] = await once(page, 'message');
  const { i: id, m: method, a: args, r: result } = unpack(bytes);
  return { id, method, args, result };
}

/** Answers all mDNS queries with a lamp of this type, at port 3333. */
function announceLamp(type: string) {
  const lamp = createMulticastDns({ interface: '127.0.0.1', bind: '0.0.0.0' });
  const name = `Lamp.${type}.local`;
  lamp.on('query', () =>
    lamp.respond([
      { name: `${type}.local`, type: 'PTR', ttl: 120, data: name },
      { name, type: 'SRV', ttl: 120, data: { port: 3333, target: 'lamp.local' } },
      { name, type: 'TXT', ttl: 120, data: [] },
      { name: 'lamp.local', type: 'A', ttl: 120, data: '127.0.20.7' },
    ]),
  );
  return lamp;
}
