import { once } from 'node:events';
import { setTimeout as sleep } from 'node:timers/promises';
import { Packr } from 'msgpackr';
import createMulticastDns from 'multicast-dns';
import { afterAll, beforeAll, describe, expect, it, vi } from 'vitest';
import type { WebSocket } from 'ws';
import { type PhoneWithApp, startPhoneWithApp } from './testing/startPhoneWithApp.ts';

const messages = new Packr({ useRecords: false });

/** Packs a call of the phone, as a page sends it: its type, its id, the method and the arguments. */
const packCall = (method: string, args: unknown[] = [], id?: string) =>
  messages.pack({ t: 'q', i: id, m: method, a: args });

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
      'through a forwarder with a name of its own',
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

it('invalid messages are ignored', async () => {
  const log = vi.spyOn(console, 'error').mockReturnValue();
  const socket = phone.connect('odd');
  await once(socket, 'open');

  socket.send('no bytes');
  socket.send(Buffer.from([0xc1, 0xff, 0xd9]));
  socket.send(messages.pack(null));
  socket.send(messages.pack(7));
  socket.send(messages.pack({ t: 'q' }));
  socket.send(messages.pack({ t: 'q', m: 'tcpWrite', a: 5 }));
  socket.send(packCall('httpRequest'));
  socket.send(packCall('facts', [], 'last'));

  expect(await nextMessage(socket)).toMatchObject({ i: 'last', r: {} });
  log.mockRestore();
  socket.terminate();
});

it("the scan of a new page continues when the old page's disconnect arrives late", async () => {
  const type = `_next${process.pid}._tcp`;
  const olderPage = phone.connect('older');
  await once(olderPage, 'open');
  olderPage.send(packCall('mdnsScan', [type]));
  olderPage.pause(); // delays its disconnect

  const newerPage = phone.connect('newer');
  await once(newerPage, 'open');
  newerPage.send(packCall('mdnsScan', [type]));
  await sleep(20);
  olderPage.terminate();

  const lamp = announceLamp(type);
  expect(await nextMessage(newerPage)).toMatchObject({ m: 'mdnsFound', a: [type, { port: 3333 }] });
  newerPage.terminate();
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

async function nextMessage(socket: WebSocket): Promise<unknown> {
  const [bytes] = await once(socket, 'message');
  return messages.unpack(bytes);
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
