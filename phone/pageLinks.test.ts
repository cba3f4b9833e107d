import { once } from 'node:events';
import { pack, unpack } from 'msgpackr';
import createMulticastDns from 'multicast-dns';
import { afterAll, beforeAll, describe, expect, it, vi } from 'vitest';
import type { WebSocket } from 'ws';
import { type PhoneWithApp, startPhoneWithApp } from './testing/startPhoneWithApp.ts';

// The app's page calls methods of the phone over a WebSocket.

let phone: PhoneWithApp;
beforeAll(async () => {
  phone = await startPhoneWithApp();
});
afterAll(() => phone.close());

async function openPage(name: string) {
  const page = phone.connect(name);
  await once(page, 'open');
  return page;
}

describe('the phone still answers a page that has sent', () => {
  it.each([
    ['a text', 'no bytes'],
    ['bytes in another format', Buffer.from([0xc1, 0xff, 0xd9])],
    ['an empty message', pack(null)],
    ['a number', pack(7)],
    ['a call without a method', packCall({})],
    ['arguments that are no list', packCall({ method: 'tcpWrite', args: 5 })],
    ['a request without a URL', packCall({ method: 'httpRequest', args: [] })],
  ])('%s', async (_what, invalidMessage) => {
    const log = vi.spyOn(console, 'error').mockReturnValue(); // the phone logs what it ignores
    const page = await openPage('any-page');

    page.send(invalidMessage);

    expect(await call(page, 'facts')).toMatchObject({ hasCamera: true });
    log.mockRestore();
    page.terminate();
  });
});

// Only one page at a time can use the phone, so a new page takes it over.
it('the late end of an old page’s connection does not stop a new page’s search for lamps', async () => {
  const lampType = `_next${process.pid}._tcp`; // unlike that of any other lamp on this machine
  const oldPage = await openPage('old-page');
  await call(oldPage, 'mdnsScan', lampType);
  oldPage.pause(); // keeps its connection open, although the phone closes it for the new page
  const newPage = await openPage('new-page');
  await call(newPage, 'mdnsScan', lampType);

  oldPage.terminate(); // only now, the old connection ends
  const lamp = announceLamp({ type: lampType, port: 3333 });

  expect(await nextMessage(newPage)).toMatchObject({ method: 'mdnsFound', args: [lampType, { port: 3333 }] });
  newPage.terminate();
  lamp.destroy();
});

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

/** Answers all mDNS queries with a lamp. */
function announceLamp({ type, port }: { type: string; port: number }) {
  const lamp = createMulticastDns({ interface: '127.0.0.1', bind: '0.0.0.0' });
  const name = `Lamp.${type}.local`;
  lamp.on('query', () =>
    lamp.respond([
      { name: `${type}.local`, type: 'PTR', ttl: 120, data: name },
      { name, type: 'SRV', ttl: 120, data: { port, target: 'lamp.local' } },
      { name, type: 'TXT', ttl: 120, data: [] },
      { name: 'lamp.local', type: 'A', ttl: 120, data: '127.0.20.7' },
    ]),
  );
  return lamp;
}
