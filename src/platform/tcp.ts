import type { SocketEnds, TcpTarget } from '../../phone/calls';
import { createEmitter } from './emitter';
import { callPhone, nextPhoneId, PhoneLostError, phoneEvents, phoneLink } from './phoneLink';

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

/** Survives a lost phone: it listens again on the same port when the phone is back. */
export interface TcpServer {
  readonly port: number;
  /** Told when the server could not be brought back. */
  onClose(listener: (error: Error) => void): () => void;
  close(): Promise<void>;
}

const lines = new Map<number, Line>();
const servers = new Map<number, { accept(socket: TcpSocket): void; listenAgain(): void }>();

phoneEvents.tcpData.listen((id, bytes) => lines.get(id)?.receive(bytes));
phoneEvents.tcpClosed.listen((id, error) => lines.get(id)?.close(error === null ? null : new Error(error)));
phoneEvents.tcpAccepted.listen((serverId, socketId, ends) => {
  const socket = createSocket(socketId, openLine(socketId), ends);
  const server = servers.get(serverId);
  if (server) server.accept(socket);
  else socket.destroy();
});
phoneLink.onStateChange((state) => {
  if (state === 'connected') {
    for (const server of [...servers.values()]) server.listenAgain();
  } else {
    for (const line of [...lines.values()]) line.close(new Error('Socket is closed'));
  }
});

/** What the phone says about one socket, from the first byte on. */
interface Line extends Pick<TcpSocket, 'isClosed' | 'onData' | 'onClose'> {
  receive(bytes: Uint8Array): void;
  close(error: Error | null): void;
}

function openLine(id: number): Line {
  const data = createEmitter<[Uint8Array]>();
  const closing = createEmitter<[Error | null]>();
  let kept: Uint8Array[] | null = [];
  let end: { error: Error | null } | null = null;
  const line: Line = {
    get isClosed() {
      return end !== null;
    },
    receive: (bytes) => (kept ? void kept.push(bytes) : data.emit(bytes)),
    close(error) {
      if (end) return;
      end = { error };
      lines.delete(id);
      closing.emit(error);
    },
    onData(listener) {
      const stop = data.listen(listener);
      const early = kept ?? [];
      kept = null;
      for (const bytes of early) data.emit(bytes);
      return stop;
    },
    onClose(listener) {
      if (!end) return closing.listen(listener);
      const late = createEmitter<[Error | null]>();
      queueMicrotask(() => late.emit(end?.error ?? null));
      return late.listen(listener);
    },
  };
  lines.set(id, line);
  return line;
}

function createSocket(id: number, line: Line, ends: SocketEnds): TcpSocket {
  return {
    ends,
    get isClosed() {
      return line.isClosed;
    },
    onData: line.onData,
    onClose: line.onClose,
    async write(bytes) {
      if (line.isClosed) throw new Error('Socket is closed');
      try {
        await callPhone('tcpWrite', id, bytes);
      } catch (error) {
        throw error instanceof PhoneLostError ? new Error('Socket is closed') : error;
      }
    },
    async end() {
      if (!line.isClosed) await callPhone('tcpEnd', id);
    },
    destroy() {
      if (line.isClosed) return;
      line.close(null);
      callPhone('tcpDestroy', id).catch(() => {}); // a lost phone has dropped the socket already
    },
  };
}

/** Connects to a device or server; fails when nobody answers there. */
export async function connectTcp(target: TcpTarget): Promise<TcpSocket> {
  const id = nextPhoneId();
  const line = openLine(id);
  try {
    return createSocket(id, line, await callPhone('tcpConnect', id, target));
  } catch (error) {
    lines.delete(id);
    throw error;
  }
}

/** Listens on the phone's own address. */
export async function listenTcp(port: number, accept: (socket: TcpSocket) => void): Promise<TcpServer> {
  const id = nextPhoneId();
  const closing = createEmitter<[Error]>();
  let boundPort: number | null = null;
  servers.set(id, {
    accept,
    listenAgain() {
      if (boundPort === null) return; // the first attempt is still on its way
      callPhone('tcpListen', id, boundPort).catch((error) => {
        if (!(error instanceof PhoneLostError) && servers.delete(id)) closing.emit(error);
      });
    },
  });
  try {
    boundPort = (await callPhone('tcpListen', id, port)).port;
  } catch (error) {
    servers.delete(id);
    throw error;
  }
  return {
    port: boundPort,
    onClose: closing.listen,
    async close() {
      if (servers.delete(id) && phoneLink.state === 'connected') await callPhone('tcpStopListening', id);
    },
  };
}
