import { createSocket } from 'node:dgram';
import { expect, it, vi } from 'vitest';
import { createBusyPage, openNetwork } from './testing/createPage.ts';
import { createUdp } from './udp.ts';

it('datagrams are dropped while the page is busy', async () => {
  const page = createBusyPage();
  const udp = createUdp('127.0.12.12', openNetwork, page.events);
  const { address, port } = await udp.calls.udpOpen(1, 0);
  const sender = createSocket('udp4');
  const send = (text: string) =>
    new Promise<void>((resolve) => sender.send(text, port, address, () => resolve()));
  const countReceived = (text: string) => page.received.filter((bytes) => bytes.toString() === text).length;

  for (let count = 0; count < 500; count++) await send('flood');
  await vi.waitFor(() => expect(countReceived('flood')).toBeGreaterThan(0));
  // A socket delivers only some of the waiting datagrams in each turn of the event loop.
  for (let turn = 0; turn < 500; turn++) await new Promise(setImmediate);
  page.catchUp();

  await vi.waitFor(async () => {
    await send('lamp');
    expect(countReceived('lamp')).toBeGreaterThan(0);
  });
  expect(countReceived('flood')).toBeLessThan(100);
  sender.close();
  udp.close();
});
