import { createSocket } from 'node:dgram';
import { expect, it, vi } from 'vitest';
import type { PhoneEvents } from './calls.ts';
import type { Hosts } from './hosts.ts';
import { createUdp } from './udp.ts';

it('keeps no datagrams for a page that is behind', async () => {
  const hosts: Hosts = { lookUp: async () => null, hears: () => true, reach: async (host) => host };
  const received: string[] = [];
  let catchUp = () => {};
  const isBusy = new Promise<void>((resolve) => {
    catchUp = resolve;
  });
  const page = createUdp('127.0.12.12', hosts, {
    udpMessage(_id, bytes) {
      received.push(bytes.toString());
      return isBusy;
    },
  } as Partial<PhoneEvents> as PhoneEvents);
  const { address, port } = await page.calls.udpOpen(1, 0);
  const sender = createSocket('udp4');
  const send = (text: string) =>
    new Promise<void>((resolve) => sender.send(text, port, address, () => resolve()));

  for (let count = 0; count < 500; count++) await send('flood');
  await new Promise((resolve) => setTimeout(resolve, 50));
  const taken = received.length;
  expect(taken).toBeGreaterThan(0);
  expect(taken).toBeLessThan(100);
  catchUp();
  await vi.waitFor(async () => {
    await send('lamp');
    expect(received.slice(taken)).toContain('lamp');
  });
  sender.close();
  page.close();
});
