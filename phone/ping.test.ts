import { once } from 'node:events';
import { createServer, type Server } from 'node:http';
import type { AddressInfo } from 'node:net';
import { afterAll, beforeAll, describe, expect, it } from 'vitest';
import { createHosts } from './hosts.ts';
import type { Mdns } from './mdns.ts';
import { ping } from './ping.ts';

const REACHABLE_LAMP = '127.0.20.7';
const MISSING_LAMP = '127.0.20.8';

let home: Server;
let homeUrl: string;
beforeAll(async () => {
  home = createServer(({ url = '' }, response) =>
    response.end(JSON.stringify({ reachable: url.endsWith(`/${REACHABLE_LAMP}`) })),
  );
  await once(home.listen(0, '127.0.0.1'), 'listening');
  homeUrl = `http://127.0.0.1:${(home.address() as AddressInfo).port}`;
});
afterAll(() => home.close());

describe.each([
  ['in the simulated home', '127.0.10.2'],
  ['in a real network', '192.168.1.20'],
])('a phone %s', (_where, phoneAddress) => {
  const hosts = createHosts(phoneAddress, {} as Mdns, () => null);

  it('gets an answer from a lamp that the home says is reachable', async () => {
    expect(await ping(REACHABLE_LAMP, 1000, { hosts, home: homeUrl })).toBeGreaterThan(0);
  });

  it('gets no answer from another one', async () => {
    expect(await ping(MISSING_LAMP, 1000, { hosts, home: homeUrl })).toBeNull();
  });
});
