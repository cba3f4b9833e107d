import type { AddressInfo, Server } from 'node:net';
import type { Address } from './calls.ts';

/** More than the largest home needs, and far below the number of files that the process may open. */
export const MAX_CONNECTIONS = 250;

/** Opens a server on the phone's own address, where anyone on the same network can connect. */
export async function listenAtHome(server: Server, host: string, port: number): Promise<Address> {
  server.maxConnections = MAX_CONNECTIONS;
  await new Promise<void>((resolve, reject) => {
    server.once('error', reject);
    server.listen({ host, port }, resolve);
  });
  const { address, port: bound } = server.address() as AddressInfo;
  return { address, port: bound };
}
