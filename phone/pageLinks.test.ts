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
    ['if it is the phone’s own', {}],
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
    ['without an origin', { headers: { Origin: 'null' } }],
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
      { headers: { Origin: 'http://evil.example', 'X-Forwarded-Host': 'evil.example' } },
    ],
    ['with a wrong token', { token: 'x'.repeat(32) }],
    ['with a token of another length', { token: 'x' }],
  ])('%s', async (_when, caller) => {
    expect(await tryToConnect(caller)).toBe('refused with 403');
  });
});

// A call has the type (t) "q", a method (m) and a list of arguments (a).
describe('the phone ignores', () => {
  it.each([
    ['a text', 'no bytes'],
    ['bytes in another format', Buffer.from([0xc1, 0xff, 0xd9])],
    ['an empty message', pack(null)],
    ['a number', pack(7)],
    ['a call without a method', pack({ t: 'q' })],
    ['arguments that are no list', pack({ t: 'q', m: 'tcpWrite', a: 5 })],
    ['a request without a URL', pack({ t: 'q', m: 'httpRequest', a: [] })],
  ])('%s, and still answers the next call', async (_what, invalidMessage) => {
    const log = vi.spyOn(console, 'error').mockReturnValue();
    const page = phone.connect('any');
    await once(page, 'open');

    page.send(invalidMessage);

    expect(await call(page, 'facts')).toMatchObject({ hasCamera: true });
    log.mockRestore();
    page.terminate();
  });
});

it('a new page still finds lamps after the connection of the old page has ended', async () => {
  const type = `_next${process.pid}._tcp`; // unlike that of any other lamp on this machine
  const oldPage = phone.connect('old');
  await once(oldPage, 'open');
  await call(oldPage, 'mdnsScan', type);

  // The old page doesn't notice that the new one takes the phone over, so its connection stays open.
  oldPage.pause();
  const newPage = phone.connect('new');
  await once(newPage, 'open');
  await call(newPage, 'mdnsScan', type);
  oldPage.terminate(); // must not end the search of the new page

  const lamp = announceLamp(type);
  expect(await nextMessage(newPage)).toMatchObject({ m: 'mdnsFound', a: [type, { port: 3333 }] });
  newPage.terminate();
  lamp.destroy();
});

async function tryToConnect(caller: Parameters<PhoneWithApp['connect']>[1]): Promise<string> {
  const socket = phone.connect('any', caller);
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
  page.send(pack({ t: 'q', i: 'call', m: method, a: args }));
  const answer = await nextMessage(page);
  expect(answer).toMatchObject({ i: 'call' }); // the id of the call
  return answer.r;
}

async function nextMessage(page: WebSocket): Promise<{ r?: unknown }> {
  const [bytes] = await once(page, 'message');
  return unpack(bytes);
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
