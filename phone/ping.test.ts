import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { expect, it } from 'vitest';
import { createHosts } from './hosts.ts';
import type { Mdns } from './mdns.ts';
import { ping } from './ping.ts';

it.each(['127.0.10.2', '192.168.1.20'])('a phone at %s pings devices through the home', async (address) => {
  const home = createServer(({ url = '' }, response) =>
    response.end(JSON.stringify({ reachable: url.endsWith('/127.0.20.7') })),
  );
  await new Promise<void>((done) => home.listen(0, '127.0.0.1', done));
  const hosts = createHosts(address, {} as Mdns, () => null);
  const url = `http://127.0.0.1:${(home.address() as AddressInfo).port}`;
  const ask = (device: string) => ping(device, 1000, { hosts, home: url });
  expect([await ask('127.0.20.7'), await ask('127.0.20.8')]).toEqual([expect.any(Number), null]);
  home.close();
});
