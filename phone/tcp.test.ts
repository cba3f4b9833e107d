import { type AddressInfo, connect, createServer } from 'node:net';
import { expect, it, vi } from 'vitest';
import type { PhoneEvents } from './calls.ts';
import type { Hosts } from './hosts.ts';
import { createTcp } from './tcp.ts';

it('opens no connection for a page that left while the host was looked up', async () => {
  const accept = vi.fn();
  const device = createServer(accept);
  await new Promise<void>((resolve) => device.listen(0, '127.0.12.9', resolve));
  const { port } = device.address() as AddressInfo;
  const hosts: Hosts = {
    lookUp: async () => null,
    canReceiveFrom: () => true,
    async reach() {
      page.close();
      return '127.0.12.9';
    },
  };
  const page = createTcp('127.0.12.8', hosts, {} as PhoneEvents);
  await expect(page.calls.tcpConnect(1, { host: 'lamp.local', port })).rejects.toThrow('Socket is closed');
  expect(accept).not.toHaveBeenCalled();
  device.close();
});

it('discards undelivered data when a connection is given up', async () => {
  const address = '127.0.12.11';
  const hosts: Hosts = { lookUp: async () => null, canReceiveFrom: () => true, reach: async (host) => host };
  const accepted = vi.fn();
  const page = createTcp(address, hosts, {
    tcpAccepted: accepted,
    tcpClosed: () => {},
  } as Partial<PhoneEvents> as PhoneEvents);
  const { port } = await page.calls.tcpListen(1, 0);
  const lamp = connect({ host: address, port });
  const ended = vi.fn();
  lamp.on('error', ended);
  await vi.waitFor(() => expect(accepted).toHaveBeenCalledOnce());
  await page.calls.tcpDestroy(accepted.mock.calls[0]![1]);
  await vi.waitFor(() => expect(ended).toHaveBeenCalledWith(expect.objectContaining({ code: 'ECONNRESET' })));
  page.close();
});

it('pauses the sender while the page is busy, and loses no data', async () => {
  const address = '127.0.12.10';
  const hosts: Hosts = { lookUp: async () => null, canReceiveFrom: () => true, reach: async (host) => host };
  let received = 0;
  let catchUp = () => {};
  const caughtUp = new Promise<void>((resolve) => {
    catchUp = resolve;
  });
  const page = createTcp(address, hosts, {
    tcpAccepted: () => {},
    tcpClosed: () => {},
    tcpData(_id, bytes) {
      received += bytes.length;
      return caughtUp;
    },
  } as Partial<PhoneEvents> as PhoneEvents);
  const { port } = await page.calls.tcpListen(1, 0);
  const sender = connect({ host: address, port });
  const flood = Buffer.alloc(32 * 1024 * 1024);
  sender.write(flood);
  await vi.waitFor(() => expect(received).toBeGreaterThan(0));
  await new Promise((resolve) => setTimeout(resolve, 300)); // no more data may arrive in this time
  expect(received).toBeLessThan(256 * 1024);
  catchUp();
  await vi.waitFor(() => expect(received).toBe(flood.length));
  sender.destroy();
  page.close();
});
