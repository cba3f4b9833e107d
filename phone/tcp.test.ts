import { once } from 'node:events';
import { connect, createServer } from 'node:net';
import { setTimeout as sleep } from 'node:timers/promises';
import { describe, expect, it, onTestFinished, vi } from 'vitest';
import { createTcp } from './tcp.ts';
import { createBusyPage, createPage, openNetwork } from './testing/createPage.ts';
import { listen } from './testing/listen.ts';

// The app is a page in a browser, which can't connect to lamps itself. The phone does that for the page.

const PHONE_ADDRESS = '127.0.12.8';
const LAMP_ADDRESS = '127.0.12.9';
const MEGABYTE = 1024 * 1024;
/** The page chooses an id for each of its sockets. */
const ANY_ID = 1;

describe('a lamp that is connected to the page', () => {
  // After a normal end, the lamp would still carry out old commands that are on their way.
  it('gets a reset when the page closes the connection', async () => {
    const { lamp, phone, connectionId } = await connectLamp();
    const end = once(lamp, 'close').then(
      () => 'normal end',
      ({ code }) => code,
    );

    await phone.tcpDestroy(connectionId);

    expect(await end).toBe('ECONNRESET');
  });

  it('can’t fill the phone’s memory while the page is busy', async () => {
    const { lamp, page } = await connectLamp();
    const countReceivedBytes = () => page.received.reduce((sum, { length }) => sum + length, 0);

    lamp.write(Buffer.alloc(32 * MEGABYTE));
    await vi.waitFor(() => expect(countReceivedBytes()).toBeGreaterThan(0));
    await sleep(300); // without a limit, much more would arrive in this time
    expect(countReceivedBytes()).toBeLessThan(0.25 * MEGABYTE);

    page.stopBeingBusy();
    await vi.waitFor(() => expect(countReceivedBytes()).toBe(32 * MEGABYTE)); // nothing is lost
  });
});

it('a page that is closed while the phone begins to connect to a lamp is not connected to it', async () => {
  const onConnection = vi.fn();
  const lamp = createServer(onConnection);
  const port = await listen(lamp, LAMP_ADDRESS);
  const { calls: phone, close: closePage } = createTcp(PHONE_ADDRESS, openNetwork, createPage({}));

  const connection = phone.tcpConnect(ANY_ID, { host: LAMP_ADDRESS, port }); // first checks whether the lamp is in reach
  closePage();

  await expect(connection).rejects.toThrow('Socket is closed');
  await sleep(100); // a connection would reach the lamp in this time
  expect(onConnection).not.toHaveBeenCalled();
});

/** Lets a busy page listen for lamps over the phone, and connects a lamp. */
async function connectLamp() {
  const page = createBusyPage();
  const tcpAccepted = vi.fn();
  const { calls: phone, close } = createTcp(PHONE_ADDRESS, openNetwork, { ...page.events, tcpAccepted });
  const { address, port } = await phone.tcpListen(ANY_ID, 0);
  const lamp = connect(port, address).resume(); // a socket only notices its end while it is being read
  onTestFinished(() => {
    lamp.destroy();
    close();
  });
  await vi.waitFor(() => expect(tcpAccepted).toHaveBeenCalledOnce());
  const [, connectionId] = tcpAccepted.mock.calls[0]!;
  return { lamp, phone, page, connectionId };
}
