import { createSocket, type RemoteInfo, type Socket } from 'node:dgram';
import type { Address, PhoneCalls, PhoneEvents } from './calls.ts';
import { type Hosts, isLoopback } from './hosts.ts';

type UdpCalls = Pick<PhoneCalls, Extract<keyof PhoneCalls, `udp${string}`>>;

const LOOPBACK_BROADCAST = '127.255.255.255';
/**
 * So many datagrams of one socket may be on their way to the page. It misses what else comes meanwhile,
 * as happens on any busy network: devices call again.
 */
const MOST_UNREAD = 64;

/**
 * The UDP sockets of one page. Each is two: one on the phone's own address, so that
 * devices see who speaks, and one that hears what is broadcast.
 */
export function createUdp(
  phoneAddress: string,
  hosts: Hosts,
  tell: PhoneEvents,
): { calls: UdpCalls; close(): void } {
  const sockets = new Map<number, { own?: Socket; close(): void }>();
  const isOnLoopback = isLoopback(phoneAddress);

  async function destinationOf(address: string): Promise<string> {
    // Loopback knows one broadcast address only.
    const isBroadcast = address === '255.255.255.255';
    return hosts.reach(isOnLoopback && isBroadcast ? LOOPBACK_BROADCAST : address);
  }

  const calls: UdpCalls = {
    async udpOpen(id, port) {
      const entry: { own?: Socket; close(): void } = { close };
      const opened: Socket[] = [];
      let unread = 0;
      function close() {
        sockets.delete(id);
        for (const socket of opened.splice(0)) socket.close();
      }
      async function open(address: string, at: number) {
        const socket = createSocket({ type: 'udp4', reuseAddr: true });
        await bind(socket, address, at);
        if (sockets.get(id) !== entry) {
          socket.close();
          throw new Error('Socket is closed');
        }
        opened.push(socket);
        socket.on('message', async (bytes: Buffer, { address: from, port: fromPort }: RemoteInfo) => {
          if (unread === MOST_UNREAD || !hosts.hears(from)) return;
          unread++;
          await tell.udpMessage(id, bytes, { address: from, port: fromPort });
          unread--;
        });
        socket.on('error', (error) => {
          if (sockets.get(id) !== entry) return;
          close();
          tell.udpClosed(id, error.message);
        });
        return socket;
      }

      sockets.set(id, entry);
      try {
        const own = await open(phoneAddress, port);
        own.setBroadcast(true);
        // Without a port of its own choice it only asks, and is answered directly.
        if (port !== 0) await open(isOnLoopback ? LOOPBACK_BROADCAST : '0.0.0.0', port);
        entry.own = own;
        const bound = own.address();
        return { address: bound.address, port: bound.port };
      } catch (error) {
        close();
        throw error;
      }
    },
    async udpSend(id, bytes, to: Address) {
      const address = await destinationOf(to.address);
      const own = sockets.get(id)?.own;
      if (!own) throw new Error('Socket is closed');
      await new Promise<void>((resolve, reject) =>
        own.send(bytes, to.port, address, (error) => (error ? reject(error) : resolve())),
      );
    },
    async udpClose(id) {
      sockets.get(id)?.close();
    },
  };

  return {
    calls,
    close() {
      for (const socket of [...sockets.values()]) socket.close();
    },
  };
}

function bind(socket: Socket, address: string, port: number): Promise<void> {
  return new Promise((resolve, reject) => {
    socket.once('error', reject);
    socket.bind({ address, port }, () => {
      socket.off('error', reject);
      resolve();
    });
  });
}
