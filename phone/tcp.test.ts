import { once } from 'node:events';
import { type AddressInfo, connect, createServer } from 'node:net';
import { setTimeout as sleep } from 'node:timers/promises';
import { expect, it, onTestFinished, vi } from 'vitest';
import type { PhoneEvents } from './calls.ts';
import { createTcp } from './tcp.ts';
import { createBusyPage, createPage, openNetwork } from './testing/createPage.ts';

// The app runs in a browser page, which can't open sockets itself, so the phone opens them for the page. Some lamps wait for
// the phone to connect, and others connect to the phone.

/** The lamp and the phone share this machine, but each has an address of its own. */
const LAMP_ADDRESS = '127.0.12.9';
const PHONE_ADDRESS = '127.0.12.8';

/** The page numbers its sockets and servers. Here, it has only one of each. */
const SOCKET = 1;
const SERVER = 2;

it('the phone doesn’t connect to a lamp if the page leaves during the address lookup', async () => {
  const { port, onConnection } = await startLampThatWaitsForPhone();
  const network = { ...openNetwork, reach: async () => LAMP_ADDRESS }; // `reach` looks up the address of "lamp.local"
  const phone = createTcp(PHONE_ADDRESS, network, createPage({}));

  const connection = phone.calls.tcpConnect(SOCKET, { host: 'lamp.local', port }); // starts the lookup
  phone.close(); // the page leaves

  await expect(connection).rejects.toThrow('Socket is closed');
  await sleep(100); // a connection would reach the lamp in this time
  expect(onConnection).not.toHaveBeenCalled();
});

// A reset discards data that is still on its way. After a normal end, the lamp would still receive outdated commands.
it('a lamp’s connection is reset, not ended normally, when the page gives it up', async () => {
  const { phone, lamp, acceptedSocket } = await connectLampToPhone(createPage({ tcpClosed: () => {} }));
  const onError = vi.fn();
  lamp.on('error', onError);

  await phone.calls.tcpDestroy(acceptedSocket); // the page gives the connection up

  await vi.waitFor(() =>
    expect(onError).toHaveBeenCalledWith(expect.objectContaining({ code: 'ECONNRESET' })),
  );
});

it('a lamp can’t fill the phone’s memory while the page is busy, and no data is lost', async () => {
  const SENT = 32 * 1024 * 1024;
  const AT_MOST_IN_MEMORY = 256 * 1024;
  // The phone passes on what it reads at once, but keeps it in memory until the page has handled it.
  const page = createBusyPage();
  const countReceived = () => page.received.reduce((sum, { length }) => sum + length, 0);
  const { lamp } = await connectLampToPhone(page.events);

  lamp.write(Buffer.alloc(SENT));
  await vi.waitFor(() => expect(countReceived()).toBeGreaterThan(0));
  await sleep(300); // if the lamp didn't have to wait, far more than the limit would arrive in this time
  expect(countReceived()).toBeLessThan(AT_MOST_IN_MEMORY);

  page.stopBeingBusy();
  await vi.waitFor(() => expect(countReceived()).toBe(SENT));
});

/** Starts a lamp that waits for a connection from the phone. */
async function startLampThatWaitsForPhone() {
  const onConnection = vi.fn();
  const lamp = createServer(onConnection);
  onTestFinished(() => void lamp.close());
  await once(lamp.listen(0, LAMP_ADDRESS), 'listening');
  const { port } = lamp.address() as AddressInfo;
  return { port, onConnection };
}

/** Opens a server on the phone for this page, connects a lamp to it, and waits until the phone has accepted the lamp. */
async function connectLampToPhone(page: PhoneEvents) {
  const tcpAccepted = vi.fn<PhoneEvents['tcpAccepted']>();
  const phone = createTcp(PHONE_ADDRESS, openNetwork, { ...page, tcpAccepted });
  onTestFinished(phone.close);
  const { address, port } = await phone.calls.tcpListen(SERVER, 0);
  const lamp = connect(port, address);
  onTestFinished(() => void lamp.destroy());
  await vi.waitFor(() => expect(tcpAccepted).toHaveBeenCalledOnce());
  const [_server, acceptedSocket] = tcpAccepted.mock.calls[0]!;
  return { phone, lamp, acceptedSocket };
}
