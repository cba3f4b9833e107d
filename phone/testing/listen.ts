import { once } from 'node:events';
import type { AddressInfo, Server } from 'node:net';
import { onTestFinished } from 'vitest';

/** Starts a server at any free port, and closes it after the test. Resolves to the port. */
export async function listen(server: Server, address: string): Promise<number> {
  onTestFinished(() => void server.close());
  await once(server.listen(0, address), 'listening');
  return (server.address() as AddressInfo).port;
}
