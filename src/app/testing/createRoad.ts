/*
 * Forwards TCP connections from a local port to the host and port of the given URL, byte for byte
 * in both directions. Blocking cuts the open connections and refuses new ones; opening again
 * revives none, so clients must reconnect.
 */
import { once } from 'node:events';
import { type AddressInfo, connect, createServer, type Socket } from 'node:net';

/** One phone's own way to a server, which can be blocked while others get through. */
export async function createRoad(url: string) {
  const { hostname, port } = new URL(url);
  const travellers = new Set<Socket>();
  let isBlocked = false;
  const server = createServer((near) => {
    if (isBlocked) return near.destroy();
    const far = connect(Number(port), hostname);
    for (const [one, other] of [
      [near, far],
      [far, near],
    ] as const) {
      travellers.add(one);
      one.on('error', () => {}); // "close" follows
      one.on('close', () => {
        travellers.delete(one);
        // Either end takes the other down with it, so `block` reaches both sides.
        other.destroy();
      });
      one.pipe(other);
    }
  });
  // With port 0 the system picks a free one, known only after "listening".
  server.listen(0, '127.0.0.1');
  await once(server, 'listening');
  const block = () => {
    isBlocked = true;
    for (const socket of travellers) socket.destroy();
  };
  return {
    url: `http://127.0.0.1:${(server.address() as AddressInfo).port}`,
    block,
    open() {
      isBlocked = false;
    },
    close() {
      block();
      server.close();
    },
  };
}

export type Road = Awaited<ReturnType<typeof createRoad>>;
