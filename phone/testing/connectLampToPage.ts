import { once } from 'node:events';
import { type AddressInfo, connect, createServer } from 'node:net';
import { expect, onTestFinished, vi } from 'vitest';
import { createTcp } from '../tcp.ts';
import { createBusyPage, createPage, openNetwork } from './createPage.ts';

const PHONE_ADDRESS = '127.0.12.8';
const LAMP_ADDRESS = '127.0.12.9';
const ANY_FREE_PORT = 0;
const ANY_ID = 1;
const MEGABYTE = 1024 * 1024;

/** Opens a page that has no time for data until `stopBeingBusy` is called. Then connects a lamp to it, over the phone. */
export async function connectLampToBusyPage() {
  const { events, received, stopBeingBusy } = createBusyPage();
  const tcpAccepted = vi.fn();
  const phone = createTcp(PHONE_ADDRESS, openNetwork, { ...events, tcpAccepted });
  const { address, port } = await phone.calls.tcpListen(ANY_ID, ANY_FREE_PORT);

  const socket = connect(port, address);
  const end = new Promise<string>((resolve) => {
    socket.once('error', ({ code }: NodeJS.ErrnoException) => resolve(code ?? 'unknown error'));
    socket.once('close', () => resolve('closed normally'));
  });
  socket.resume(); // otherwise, the socket wouldn't notice its end
  onTestFinished(() => {
    socket.destroy();
    phone.close();
  });
  await vi.waitFor(() => expect(tcpAccepted).toHaveBeenCalledOnce());
  const [, connectionId] = tcpAccepted.mock.calls[0]!;

  return {
    lamp: {
      send: ({ megabytes }: { megabytes: number }) => void socket.write(Buffer.alloc(megabytes * MEGABYTE)),
      /** Resolves when the connection has ended: to the code of the error, or to "closed normally". */
      end,
    },
    page: {
      stopBeingBusy,
      closeConnection: () => phone.calls.tcpDestroy(connectionId),
      receivedMegabytes: () => received.reduce((sum, { length }) => sum + length, 0) / MEGABYTE,
    },
  };
}

export async function connectLampToPage() {
  const connection = await connectLampToBusyPage();
  connection.page.stopBeingBusy();
  return connection;
}

/** Starts a lamp that counts the connections to it. */
export async function startLamp() {
  let connections = 0;
  const server = createServer(() => connections++);
  onTestFinished(() => void server.close());
  await once(server.listen(ANY_FREE_PORT, LAMP_ADDRESS), 'listening');
  const { port } = server.address() as AddressInfo;
  return { port, countConnections: () => connections };
}

/** Opens a page that connects to lamps. The phone first looks up their address. */
export function openPage() {
  const network = { ...openNetwork, reach: async () => LAMP_ADDRESS };
  const phone = createTcp(PHONE_ADDRESS, network, createPage({}));
  return {
    connectTo: ({ port }: { port: number }) => phone.calls.tcpConnect(ANY_ID, { host: 'lamp.local', port }),
    close: () => phone.close(),
  };
}
