import { once } from 'node:events';
import { type AddressInfo, connect, createServer } from 'node:net';
import { setTimeout as sleep } from 'node:timers/promises';
import { expect, it, vi } from 'vitest';
import { createTcp } from './tcp.ts';
import { createBusyPage, createPage, openNetwork } from './testing/createPage.ts';

it('no connection is opened for a page that left while the host was looked up', async () => {
  const onConnection = vi.fn();
  const device = createServer(onConnection);
  await once(device.listen(0, '127.0.12.9'), 'listening');
  const { port } = device.address() as AddressInfo;
  const leavingPage = createTcp(
    '127.0.12.8',
    {
      ...openNetwork,
      async reach() {
        leavingPage.close();
        return '127.0.12.9';
      },
    },
    createPage({}),
  );

  const connecting = leavingPage.calls.tcpConnect(1, { host: 'lamp.local', port });

  await expect(connecting).rejects.toThrow('Socket is closed');
  expect(onConnection).not.toHaveBeenCalled();
  device.close();
});

it('undelivered data is discarded when a connection is given up', async () => {
  const tcpAccepted = vi.fn();
  const tcp = createTcp('127.0.12.11', openNetwork, createPage({ tcpAccepted, tcpClosed: () => {} }));
  const { address, port } = await tcp.calls.tcpListen(1, 0);
  const lamp = connect(port, address);
  const onError = vi.fn();
  lamp.on('error', onError);
  await vi.waitFor(() => expect(tcpAccepted).toHaveBeenCalledOnce());
  const [, socketId] = tcpAccepted.mock.calls[0]!;

  await tcp.calls.tcpDestroy(socketId);

  // The lamp sees a reset. After a normal end, the system would still deliver the data.
  await vi.waitFor(() =>
    expect(onError).toHaveBeenCalledWith(expect.objectContaining({ code: 'ECONNRESET' })),
  );
  tcp.close();
});

it('the sender has to wait while the page is busy, and no data is lost', async () => {
  const page = createBusyPage();
  const countBytes = () => page.received.reduce((sum, { length }) => sum + length, 0);
  const tcp = createTcp('127.0.12.10', openNetwork, page.events);
  const { address, port } = await tcp.calls.tcpListen(1, 0);
  const sender = connect(port, address);
  const flood = Buffer.alloc(32 * 1024 * 1024);

  sender.write(flood);
  await vi.waitFor(() => expect(countBytes()).toBeGreaterThan(0));
  await sleep(300); // no more data may arrive in this time
  expect(countBytes()).toBeLessThan(256 * 1024);

  page.catchUp();
  await vi.waitFor(() => expect(countBytes()).toBe(flood.length));
  sender.destroy();
  tcp.close();
});
