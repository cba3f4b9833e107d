import { once } from 'node:events';
import { type AddressInfo, connect, createServer } from 'node:net';
import { setTimeout as sleep } from 'node:timers/promises';
import { expect, it, onTestFinished, vi } from 'vitest';
import { createTcp } from './tcp.ts';
import { createBusyPage, createPage, openNetwork } from './testing/createPage.ts';

// The app runs in a browser page, which can't open sockets itself. `createTcp` does that for one page. The page gives each of
// its sockets and servers a number.

const SOCKET = 1;
const SERVER = 2;

/** The lamp and the phone share this machine, but each has an address of its own. */
const LAMP_ADDRESS = '127.0.12.9';
const PHONE_ADDRESS = '127.0.12.8';

it('a page that leaves while a lamp’s address is looked up doesn’t connect to the lamp any more', async () => {
  const onConnection = vi.fn();
  const lamp = createServer(onConnection);
  onTestFinished(() => void lamp.close());
  await once(lamp.listen(0, LAMP_ADDRESS), 'listening');
  const { port } = lamp.address() as AddressInfo;
  let finishLookup = (_address: string) => {};
  const lookup = new Promise<string>((resolve) => {
    finishLookup = resolve;
  });
  // `reach` looks up the address of a host.
  const slowNetwork = { ...openNetwork, reach: () => lookup };
  const tcp = createTcp(PHONE_ADDRESS, slowNetwork, createPage({}));

  const connection = tcp.calls.tcpConnect(SOCKET, { host: 'lamp.local', port });
  tcp.close(); // the page leaves
  finishLookup(LAMP_ADDRESS);

  await expect(connection).rejects.toThrow('Socket is closed');
  expect(onConnection).not.toHaveBeenCalled();
});

it('a connection that the page gives up is reset, so that a lamp gets no outdated data', async () => {
  const tcpAccepted = vi.fn((_server: number, _socket: number) => {});
  const page = createPage({ tcpAccepted, tcpClosed: () => {} });
  const tcp = createTcp('127.0.12.11', openNetwork, page);
  onTestFinished(tcp.close);
  const { address, port } = await tcp.calls.tcpListen(SERVER, 0);
  const lamp = connect(port, address);
  const onError = vi.fn();
  lamp.on('error', onError);
  await vi.waitFor(() => expect(tcpAccepted).toHaveBeenCalledOnce());
  const [, socketOfLamp] = tcpAccepted.mock.calls[0]!;

  await tcp.calls.tcpDestroy(socketOfLamp);

  // After a normal end, the system would still deliver what was sent before.
  await vi.waitFor(() =>
    expect(onError).toHaveBeenCalledWith(expect.objectContaining({ code: 'ECONNRESET' })),
  );
});

it('a lamp has to wait with its data while the page is busy, and none of the data is lost', async () => {
  const SENT = 32 * 1024 * 1024;
  const AT_MOST_IN_MEMORY = 256 * 1024;
  const page = createBusyPage();
  const countReceived = () => page.received.reduce((sum, { length }) => sum + length, 0);
  const tcp = createTcp('127.0.12.10', openNetwork, page.events);
  onTestFinished(tcp.close);
  const { address, port } = await tcp.calls.tcpListen(SERVER, 0);
  const lamp = connect(port, address);
  onTestFinished(() => void lamp.destroy());

  lamp.write(Buffer.alloc(SENT));
  await vi.waitFor(() => expect(countReceived()).toBeGreaterThan(0));
  await sleep(300); // if the lamp didn't have to wait, much more would arrive in this time
  expect(countReceived()).toBeLessThan(AT_MOST_IN_MEMORY);

  page.stopBeingBusy();
  await vi.waitFor(() => expect(countReceived()).toBe(SENT));
});
