import type { SocketEnds, TcpTarget } from '../../phone/calls';
import { createEmitter } from './emitter';
import { callPhone, nextPhoneId, phoneEvents, phoneLink } from './phoneLink';

export interface TcpSocket {
  readonly ends: SocketEnds;
  readonly isClosed: boolean;
  /** Bytes that came before the first listener are kept for it. */
  onData(listener: (bytes: Uint8Array) => void): () => void;
  /** Told once, also to a listener that comes late. `error` is null after an ordinary end. */
  onClose(listener: (error: Error | null) => void): () => void;
  /** Completes when the phone has handed the bytes on; fails with "Socket is closed" afterwards. */
  write(bytes: Uint8Array): Promise<void>;
  /** Ends the socket once everything written has left. */
  end(): Promise<void>;
  destroy(): void;
}

export interface TcpServer {
  readonly port: number;
  close(): Promise<void>;
}

const sockets = new Map<number, { receive(bytes: Uint8Array): void; close(error: Error | null): void }>();
const servers = new Map<number, (socket: TcpSocket) => void>();

phoneEvents.tcpData.listen((id, bytes) => sockets.get(id)?.receive(bytes));
phoneEvents.tcpClosed.listen((id, error) => sockets.get(id)?.close(error === null ? null : new Error(error)));
phoneEvents.tcpAccepted.listen((serverId, socketId, ends) => {
  const accept = servers.get(serverId);
  const socket = createSocket(socketId, ends);
  if (accept) accept(socket);
  else socket.destroy();
});
phoneLink.onStateChange((state) => {
  if (state === 'connected') return;
  for (const socket of [...sockets.values()]) socket.close(new Error('Socket is closed'));
  servers.clear();
});

function createSocket(id: number, ends: SocketEnds): TcpSocket {
  const data = createEmitter<[Uint8Array]>();
  const closing = createEmitter<[Error | null]>();
  let waiting: Uint8Array[] | null = [];
  let closedWith: { error: Error | null } | null = null;

  const close = (error: Error | null) => {
    if (closedWith) return;
    closedWith = { error };
    sockets.delete(id);
    closing.emit(error);
  };
  sockets.set(id, {
    receive: (bytes) => (waiting ? void waiting.push(bytes) : data.emit(bytes)),
    close,
  });

  return {
    ends,
    get isClosed() {
      return closedWith !== null;
    },
    onData(listener) {
      const stop = data.listen(listener);
      const kept = waiting;
      waiting = null;
      for (const bytes of kept ?? []) listener(bytes);
      return stop;
    },
    onClose(listener) {
      if (closedWith) {
        const { error } = closedWith;
        queueMicrotask(() => listener(error));
      }
      return closing.listen(listener);
    },
    async write(bytes) {
      if (closedWith) throw new Error('Socket is closed');
      await callPhone('tcpWrite', id, bytes);
    },
    async end() {
      if (!closedWith) await callPhone('tcpEnd', id);
    },
    destroy() {
      if (closedWith) return;
      close(null);
      callPhone('tcpDestroy', id).catch(() => {}); // a lost phone has dropped the socket already
    },
  };
}

/** Connects to a device or server; fails when nobody answers there. */
export async function connectTcp(target: TcpTarget): Promise<TcpSocket> {
  const id = nextPhoneId();
  return createSocket(id, await callPhone('tcpConnect', id, target));
}

/** Listens on the phone's own address. */
export async function listenTcp(port: number, accept: (socket: TcpSocket) => void): Promise<TcpServer> {
  const id = nextPhoneId();
  servers.set(id, accept);
  try {
    const address = await callPhone('tcpListen', id, port);
    return {
      port: address.port,
      async close() {
        if (servers.delete(id)) await callPhone('tcpStopListening', id);
      },
    };
  } catch (error) {
    servers.delete(id);
    throw error;
  }
}
