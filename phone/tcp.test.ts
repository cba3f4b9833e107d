import { type AddressInfo, createServer } from 'node:net';
import { expect, it, vi } from 'vitest';
import type { PhoneEvents } from './calls.ts';
import type { Hosts } from './hosts.ts';
import { createTcp } from './tcp.ts';

it('connects to no device for a page that left while the host was looked up', async () => {
  const accept = vi.fn();
  const device = createServer(accept);
  await new Promise<void>((resolve) => device.listen(0, '127.0.12.9', resolve));
  const { port } = device.address() as AddressInfo;
  const hosts: Hosts = {
    lookUp: async () => null,
    hears: () => true,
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
