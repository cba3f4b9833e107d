import { createServer } from 'node:http';
import { beforeEach, describe, expect, it } from 'vitest';
import { createHosts } from './hosts.ts';
import type { Mdns } from './mdns.ts';
import { ping } from './ping.ts';
import { listen } from './testing/listen.ts';

// Simulated lamps have loopback addresses, which always answer a ping. So the phone asks the simulated home instead.

const PLUGGED_IN_LAMP = '127.0.20.7';
const UNPLUGGED_LAMP = '127.0.20.8';
const TIMEOUT = 30_000; // long, because the machine may be busy

let home: string;
beforeEach(async () => {
  const server = createServer(({ url = '' }, response) =>
    response.end(JSON.stringify({ reachable: url.endsWith(`/${PLUGGED_IN_LAMP}`) })),
  );
  home = `http://127.0.0.1:${await listen(server, '127.0.0.1')}`;
});

describe.each([
  ['on a loopback address', { phoneAddress: '127.0.10.2' }],
  ['that is also in a real network', { phoneAddress: '192.168.1.20' }],
])('a phone %s', (_where, { phoneAddress }) => {
  const neverUsed = {} as Mdns; // the lamps are pinged by address, not by name
  const hosts = createHosts(phoneAddress, neverUsed, () => null);

  it('gets an answer from a simulated lamp that is plugged in', async () => {
    expect(await ping(PLUGGED_IN_LAMP, TIMEOUT, { hosts, home })).toBeGreaterThan(0);
  });

  it('gets no answer from a simulated lamp that is unplugged', async () => {
    expect(await ping(UNPLUGGED_LAMP, TIMEOUT, { hosts, home })).toBeNull();
  });
});
