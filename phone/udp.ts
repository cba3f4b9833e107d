import { createSocket, type RemoteInfo, type Socket } from 'node:dgram';
import type { Address, PhoneCalls, PhoneEvents } from './calls.ts';
import { type Hosts, isLoopback } from './hosts.ts';

type UdpCalls = Pick<PhoneCalls, Extract<keyof PhoneCalls, `udp${string}`>>;

const LOOPBACK_BROADCAST = '127.255.255.255';
/**
 * The address on which broadcasts on loopback are received. Only Linux can bind a socket to the broadcast address
 * itself.
 */
const LOOPBACK_LISTENER = process.platform === 'linux' ? LOOPBACK_BROADCAST : '0.0.0.0';
/** How many datagrams of one socket may be in flight to the page. Others are dropped, since devices repeat them. */
const MAX_UNREAD_MESSAGES = 64;

/**
 * The UDP sockets of one page. Each consists of up to two system sockets: one with the phone's own address, so that
 * devices see the right sender, and one that receives broadcasts.
 */
export function createUdp(
  phoneAddress: string,
  hosts: Hosts,
  page: PhoneEvents,
): { calls: UdpCalls; close(): void } {
  const sockets = new Map<number, { own?: Socket; close(): void }>();
  const isOnLoopback = isLoopback(phoneAddress);

  async function destinationOf(address: string): Promise<string> {
    // On loopback, broadcasts only work with `LOOPBACK_BROADCAST`.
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
          if (unread === MAX_UNREAD_MESSAGES || !hosts.canReceiveFrom(from)) return;
          unread++;
          await page.udpMessage(id, bytes, { address: from, port: fromPort });
          unread--;
        });
        socket.on('error', (error) => {
          if (sockets.get(id) !== entry) return;
          close();
          page.udpClosed(id, error.message);
        });
        return socket;
      }

      sockets.set(id, entry);
      try {
        const own = await open(phoneAddress, port);
        own.setBroadcast(true);
        // A socket without a fixed port only sends requests. The answers come directly to it, so it needs no
        // broadcasts.
        if (port !== 0) await open(isOnLoopback ? LOOPBACK_LISTENER : '0.0.0.0', port);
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
