import { createSocket } from 'node:dgram';
import { expect, it, onTestFinished, vi } from 'vitest';
import { createBusyPage, openNetwork } from './testing/createPage.ts';
import { createUdp } from './udp.ts';

// Devices repeat what they broadcast, so the phone may drop datagrams while the page has no time for them. Keeping them
// all would fill the memory.
it('only a few datagrams wait for a busy page, and new ones arrive when it has time again', async () => {
  const page = createBusyPage();
  const udp = createUdp('127.0.12.12', openNetwork, page.events);
  const { address, port } = await udp.calls.udpOpen(1, 0);
  const lamp = createSocket('udp4');
  onTestFinished(() => {
    lamp.close();
    udp.close();
  });
  const send = (text: string) =>
    new Promise<void>((resolve) => lamp.send(text, port, address, () => resolve()));
  const countReceived = (text: string) => page.received.filter((bytes) => bytes.toString() === text).length;

  for (let count = 0; count < 500; count++) await send('while busy');
  await vi.waitFor(() => expect(countReceived('while busy')).toBeGreaterThan(0));
  await untilSocketIsEmpty();
  page.stopBeingBusy();

  await vi.waitFor(async () => {
    await send('afterwards');
    expect(countReceived('afterwards')).toBeGreaterThan(0);
  });
  expect(countReceived('while busy')).toBeLessThan(100);
});

/** Lets the phone read all datagrams that wait in its socket. It reads only some in each turn of the event loop. */
async function untilSocketIsEmpty() {
  for (let turn = 0; turn < 500; turn++) await new Promise(setImmediate);
}
