import { once } from 'node:events';
import { type AddressInfo, connect, createServer } from 'node:net';
import { setTimeout as sleep } from 'node:timers/promises';
import { expect, it, onTestFinished, vi } from 'vitest';
import { createTcp } from './tcp.ts';
import { createBusyPage, createPage, openNetwork } from './testing/createPage.ts';

// The app runs in a browser page, which can't open sockets itself, so the phone opens them for the page. Some
// lamps connect to the phone, and others wait until the phone connects to them.

const PHONE_ADDRESS = '127.0.12.8';
const LAMP_ADDRESS = '127.0.12.9';

// After a normal end, the lamp would still receive outdated commands that are on their way. A reset discards them.
it('the phone resets the connection of a lamp that the page gives up', async () => {
  const { lampSocket, phone, socketIdOnPhone } = await connectLampToPhone();
  const onError = vi.fn();
  lampSocket.on('error', onError);

  await phone.calls.tcpDestroy(socketIdOnPhone); // the page gives the lamp up

  await vi.waitFor(() =>
    expect(onError).toHaveBeenCalledWith(expect.objectContaining({ code: 'ECONNRESET' })),
  );
});

it('a lamp can’t fill the phone’s memory while the page is busy', async () => {
  const busyPage = createBusyPage();
  const { lampSocket } = await connectLampToPhone({ page: busyPage.events });
  const countReceived = () => busyPage.received.reduce((sum, { length }) => sum + length, 0);
  const MEGABYTE = 1024 * 1024;

  lampSocket.write(Buffer.alloc(32 * MEGABYTE));
  await vi.waitFor(() => expect(countReceived()).toBeGreaterThan(0));
  await sleep(300); // without a limit, much more would arrive in this time
  expect(countReceived()).toBeLessThan(MEGABYTE / 4);

  busyPage.stopBeingBusy();
  await vi.waitFor(() => expect(countReceived()).toBe(32 * MEGABYTE)); // nothing is lost
});

it('the phone doesn’t connect to a lamp if the page leaves during the address lookup', async () => {
  const onConnection = vi.fn();
  const port = await startLampThatWaitsForPhone(onConnection);
  const phone = createPhone({ lookUpAddress: async () => LAMP_ADDRESS });

  const connection = phone.calls.tcpConnect(1, { host: 'lamp.local', port }); // starts the lookup
  phone.close(); // the page leaves

  await expect(connection).rejects.toThrow('Socket is closed');
  await sleep(100); // a connection would reach the lamp in this time
  expect(onConnection).not.toHaveBeenCalled();
});

function createPhone({ page = createPage({}), lookUpAddress = openNetwork.reach }) {
  return createTcp(PHONE_ADDRESS, { ...openNetwork, reach: lookUpAddress }, page);
}

/** Lets the phone listen for a page, and connects a lamp to it. */
async function connectLampToPhone({ page = createPage({ tcpClosed: () => {} }) } = {}) {
  const tcpAccepted = vi.fn();
  const phone = createPhone({ page: { ...page, tcpAccepted } });
  onTestFinished(phone.close);
  const [serverId, anyFreePort] = [1, 0];
  const phoneServer = await phone.calls.tcpListen(serverId, anyFreePort);

  const lampSocket = connect(phoneServer.port, phoneServer.address);
  onTestFinished(() => void lampSocket.destroy());
  await vi.waitFor(() => expect(tcpAccepted).toHaveBeenCalledOnce());
  const [, socketIdOnPhone] = tcpAccepted.mock.calls[0]!;
  return { lampSocket, phone, socketIdOnPhone };
}

async function startLampThatWaitsForPhone(onConnection: () => void): Promise<number> {
  const lamp = createServer(onConnection);
  onTestFinished(() => void lamp.close());
  await once(lamp.listen(0, LAMP_ADDRESS), 'listening');
  return (lamp.address() as AddressInfo).port;
}
