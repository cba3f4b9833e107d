import { createServer, connect as plainConnect, type Server, type Socket } from 'node:net';
import { TLSSocket, connect as tlsConnect } from 'node:tls';
import type { PhoneCalls, PhoneEvents, SocketEnds } from './calls.ts';
import type { Hosts } from './hosts.ts';
import { listenAtHome } from './listenAtHome.ts';

/** So many bytes of one socket may be on their way to the page; the rest waits with its sender. */
const MOST_UNREAD = 128 * 1024;

type TcpCalls = Pick<PhoneCalls, Extract<keyof PhoneCalls, `tcp${string}`>>;

/** The TCP sockets and servers of one page. */
export function createTcp(
  phoneAddress: string,
  hosts: Hosts,
  tell: PhoneEvents,
): { calls: TcpCalls; cut(isCut: (address: string) => boolean): void; close(): void } {
  const sockets = new Map<number, Socket>();
  const servers = new Map<number, Server>();
  let lastAccepted = 0;
  /** The page is gone: nothing may be opened for it any more. */
  let hasLeft = false;

  /** Tells the page all that an open socket has to say; one that never opened says it to `failed`. */
  function follow(id: number, socket: Socket, failed?: (error: Error) => void) {
    let failure: string | null = null;
    let isOpen = !failed;
    sockets.set(id, socket);
    socket.on('error', (error) => {
      failure = error.message;
    });
    socket.on('close', () => {
      const isKnown = sockets.delete(id);
      if (!isOpen) failed?.(new Error(failure ?? 'Socket is closed'));
      else if (isKnown) tell.tcpClosed(id, failure);
    });
    const opened = () => {
      isOpen = true;
      let unread = 0;
      socket.on('data', async (bytes) => {
        unread += bytes.length;
        if (unread >= MOST_UNREAD) socket.pause();
        await tell.tcpData(id, bytes);
        unread -= bytes.length;
        if (unread < MOST_UNREAD) socket.resume();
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
      if (hasLeft) throw new Error('Socket is closed'); // while the host was looked up
      // Devices sign their own certificates, so there is nobody to ask about them.
      const socket = tls ? tlsConnect({ ...target, rejectUnauthorized: false }) : plainConnect(target);
      socket.setNoDelay(true);
      return new Promise((resolve, reject) => {
        const opened = follow(id, socket, reject);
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
        if (!hosts.hears(socket.remoteAddress ?? '')) return socket.destroy();
        const socketId = --lastAccepted;
        tell.tcpAccepted(id, socketId, endsOf(socket));
        follow(socketId, socket);
      });
      servers.set(id, server);
      try {
        const bound = await listenAtHome(server, phoneAddress, port);
        if (servers.get(id) !== server) server.close(); // no longer wanted when it was ready
        return bound;
      } catch (error) {
        servers.delete(id);
        throw error;
      }
    },
    async tcpStopListening(id) {
      // Its connections go on; only new ones are refused.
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
      // Otherwise what a dead link has not delivered arrives when the network is back, perhaps minutes later.
      if (socket instanceof TLSSocket) socket.destroy();
      else socket?.resetAndDestroy();
    },
  };

  return {
    calls,
    cut(isCut) {
      for (const socket of sockets.values())
        if (isCut(socket.remoteAddress ?? '')) socket.destroy(new Error('The network has changed'));
    },
    close() {
      hasLeft = true;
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
