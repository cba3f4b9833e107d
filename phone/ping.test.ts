import { once } from 'node:events';
import { createServer, type Server } from 'node:http';
import type { AddressInfo } from 'node:net';
import { afterAll, beforeAll, describe, expect, it } from 'vitest';
import { createHosts } from './hosts.ts';
import type { Mdns } from './mdns.ts';
import { ping } from './ping.ts';

// Simulated lamps have loopback addresses, which always answer a ping. So the phone asks the simulated home instead, even if
// the phone itself is in a real network.

const PLUGGED_IN_LAMP = '127.0.20.7';
const UNPLUGGED_LAMP = '127.0.20.8';

let home: Server;
beforeAll(async () => {
  home = createServer(({ url = '' }, response) =>
    response.end(JSON.stringify({ reachable: url.endsWith(`/${PLUGGED_IN_LAMP}`) })),
  );
  await once(home.listen(0, '127.0.0.1'), 'listening');
});
afterAll(() => home.close());

describe('a phone in a real network', () => {
  const pingLamp = (lamp: string) => {
    const neverUsed = {} as Mdns; // the lamps are pinged by address, not by name
    const hosts = createHosts('192.168.1.20', neverUsed, () => null);
    const { port } = home.address() as AddressInfo;
    const timeout = 30_000; // long, because the machine may be busy
    return ping(lamp, timeout, { hosts, home: `http://127.0.0.1:${port}` });
  };

  it('gets an answer from a simulated lamp that is plugged in', async () => {
    expect(await pingLamp(PLUGGED_IN_LAMP)).toBeGreaterThan(0);
  });

  it('gets no answer from a simulated lamp that is unplugged', async () => {
    expect(await pingLamp(UNPLUGGED_LAMP)).toBeNull();
  });
});
