import { createServer, connect as plainConnect, type Server, type Socket } from 'node:net';
import { TLSSocket, connect as tlsConnect } from 'node:tls';
import type { PhoneCalls, PhoneEvents, SocketEnds } from './calls.ts';
import type { Hosts } from './hosts.ts';
import { listenAtHome } from './listenAtHome.ts';

/** How many bytes of one socket may be in flight to the page. Beyond that, the sender has to wait. */
const MAX_UNREAD_BYTES = 128 * 1024;

type TcpCalls = Pick<PhoneCalls, Extract<keyof PhoneCalls, `tcp${string}`>>;

/** The TCP sockets and servers of one page. */
export function createTcp(
  phoneAddress: string,
  hosts: Hosts,
  page: PhoneEvents,
): { calls: TcpCalls; disconnect(isAffected: (address: string) => boolean): void; close(): void } {
  const sockets = new Map<number, Socket>();
  const servers = new Map<number, Server>();
  let lastAccepted = 0;
  /** Whether the page is gone. If so, nothing may be opened for it any more. */
  let isClosed = false;

  /**
   * Forwards the events of a socket to the page. If the socket is still connecting, pass `onFailure`, and call the
   * returned function once the socket is open. If the connection fails, the error goes to `onFailure`, not to the page.
   */
  function forwardEvents(id: number, socket: Socket, onFailure?: (error: Error) => void) {
    let failure: string | null = null;
    let isOpen = !onFailure;
    sockets.set(id, socket);
    socket.on('error', (error) => {
      failure = error.message;
    });
    socket.on('close', () => {
      const isKnown = sockets.delete(id);
      if (!isOpen) onFailure?.(new Error(failure ?? 'Socket is closed'));
      else if (isKnown) page.tcpClosed(id, failure);
    });
    const opened = () => {
      isOpen = true;
      let unread = 0;
      socket.on('data', async (bytes) => {
        unread += bytes.length;
        if (unread >= MAX_UNREAD_BYTES) socket.pause();
        await page.tcpData(id, bytes);
        unread -= bytes.length;
        if (unread < MAX_UNREAD_BYTES) socket.resume();
      });
    };
    if (isOpen) opened();
    return opened;
  }

  function openSocket(id: number): Socket {
    const socket = sockets.get(id);
    if (!socket?.writable) throw new Error('Socket is closed');
    return socket;
  }

  const calls: TcpCalls = {
    async tcpConnect(id, { host, port, tls, timeout }) {
      const target = { host: await hosts.reach(host), port, localAddress: phoneAddress };
      if (isClosed) throw new Error('Socket is closed'); // the page left while the host was looked up
      // Devices sign their own certificates, so there is nothing to verify them against.
      const socket = tls ? tlsConnect({ ...target, rejectUnauthorized: false }) : plainConnect(target);
      socket.setNoDelay(true);
      return new Promise((resolve, reject) => {
        const opened = forwardEvents(id, socket, reject);
        const limit = timeout
          ? setTimeout(() => socket.destroy(new Error(`connect ETIMEDOUT ${host}:${port}`)), timeout)
          : undefined;
        socket.once('close', () => clearTimeout(limit));
        socket.once(tls ? 'secureConnect' : 'connect', () => {
          clearTimeout(limit);
          opened();
          resolve(endsOf(socket));
        });
      });
    },
    async tcpListen(id, port) {
      const server = createServer({ noDelay: true }, (socket) => {
        if (!hosts.canReceiveFrom(socket.remoteAddress ?? '')) return socket.destroy();
        const socketId = --lastAccepted;
        page.tcpAccepted(id, socketId, endsOf(socket));
        forwardEvents(socketId, socket);
      });
      servers.set(id, server);
      try {
        const bound = await listenAtHome(server, phoneAddress, port);
        if (servers.get(id) !== server) server.close(); // stopped in the meantime
        return bound;
      } catch (error) {
        servers.delete(id);
        throw error;
      }
    },
    async tcpStopListening(id) {
      // Open connections continue. Only new ones are refused.
      servers.get(id)?.close();
      servers.delete(id);
    },
    tcpWrite: (id, bytes) =>
      new Promise((resolve, reject) => {
        openSocket(id).write(bytes, (error) => (error ? reject(new Error('Socket is closed')) : resolve()));
      }),
    async tcpEnd(id) {
      sockets.get(id)?.end();
    },
    async tcpDestroy(id) {
      const socket = sockets.get(id);
      // Without a reset, undelivered data would still arrive when the network is back, perhaps minutes later.
      if (socket instanceof TLSSocket) socket.destroy();
      else socket?.resetAndDestroy();
    },
  };

  return {
    calls,
    disconnect(isAffected) {
      for (const socket of sockets.values())
        if (isAffected(socket.remoteAddress ?? '')) socket.destroy(new Error('The network has changed'));
    },
    close() {
      isClosed = true;
      for (const server of servers.values()) server.close();
      for (const socket of sockets.values()) socket.destroy();
      servers.clear();
      sockets.clear();
    },
  };
}

const endsOf = (socket: Socket): SocketEnds => ({
  local: { address: socket.localAddress ?? '', port: socket.localPort ?? 0 },
  remote: { address: socket.remoteAddress ?? '', port: socket.remotePort ?? 0 },
});
