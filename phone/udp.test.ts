import { createSocket } from 'node:dgram';
import { expect, it, vi } from 'vitest';
import type { PhoneEvents } from './calls.ts';
import type { Hosts } from './hosts.ts';
import { createUdp } from './udp.ts';

it('drops datagrams while the page is busy', async () => {
  const hosts: Hosts = { lookUp: async () => null, canReceiveFrom: () => true, reach: async (host) => host };
  const received: string[] = [];
  let catchUp = () => {};
  const caughtUp = new Promise<void>((resolve) => {
    catchUp = resolve;
  });
  const page = createUdp('127.0.12.12', hosts, {
    udpMessage(_id, bytes) {
      received.push(bytes.toString());
      return caughtUp;
    },
  } as Partial<PhoneEvents> as PhoneEvents);
  const { address, port } = await page.calls.udpOpen(1, 0);
  const sender = createSocket('udp4');
  const send = (text: string) =>
    new Promise<void>((resolve) => sender.send(text, port, address, () => resolve()));

  for (let count = 0; count < 500; count++) await send('flood');
  await vi.waitFor(() => expect(received).not.toEqual([]));
  // A socket delivers only some of the waiting datagrams in each turn of the event loop.
  for (let turn = 0; turn < 500; turn++) await new Promise(setImmediate);
  const taken = received.length;
  catchUp();
  await vi.waitFor(async () => {
    await send('lamp');
    expect(received.slice(taken)).toContain('lamp');
  });
  expect(received.filter((text) => text === 'flood').length).toBeLessThan(100);
  sender.close();
  page.close();
});
