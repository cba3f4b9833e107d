import type { AddressInfo, Server } from 'node:net';
import type { Address } from './calls.ts';

/** More than the largest home needs, and far fewer than the files that the phone may open. */
export const MOST_CONNECTIONS = 250;

/** Opens a server on the phone's own address, where anybody in the same network can connect to it. */
export async function listenAtHome(server: Server, host: string, port: number): Promise<Address> {
  server.maxConnections = MOST_CONNECTIONS;
  await new Promise<void>((resolve, reject) => {
    server.once('error', reject);
    server.listen({ host, port }, resolve);
  });
  const { address, port: bound } = server.address() as AddressInfo;
  return { address, port: bound };
}
