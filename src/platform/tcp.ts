import type { SocketEnds, TcpTarget } from '../../phone/calls';
import { createEmitter } from './emitter';
import { callPhone, nextPhoneId, PhoneLostError, phoneEvents, phoneLink } from './phoneLink';

export interface TcpSocket {
  readonly ends: SocketEnds;
  readonly isClosed: boolean;
  /** Bytes that arrive before the first listener are kept for it. */
  onData(listener: (bytes: Uint8Array) => void): () => void;
  /** Called once, even if the listener is added after the end. `error` is null if the socket was closed normally. */
  onClose(listener: (error: Error | null) => void): () => void;
  /** Resolves when the phone has sent the bytes. Throws "Socket is closed" after the end. */
  write(bytes: Uint8Array): Promise<void>;
  /** Closes the socket once everything written has been sent. */
  end(): Promise<void>;
  destroy(): void;
}

/** A server that survives a lost connection to the phone: it listens on the same port again when the phone is back. */
export interface TcpServer {
  readonly port: number;
  /** Called if the server can't be opened again after the connection to the phone was lost. */
  onClose(listener: (error: Error) => void): () => void;
  close(): Promise<void>;
}

const receivers = new Map<number, Receiver>();
const servers = new Map<number, { accept(socket: TcpSocket): void; reopen(): void }>();

phoneEvents.tcpData.listen((id, bytes) => receivers.get(id)?.receive(bytes));
phoneEvents.tcpClosed.listen((id, error) =>
  receivers.get(id)?.close(error === null ? null : new Error(error)),
);
phoneEvents.tcpAccepted.listen((serverId, socketId, ends) => {
  const socket = createSocket(socketId, createReceiver(socketId), ends);
  const server = servers.get(serverId);
  if (server) server.accept(socket);
  else socket.destroy();
});
phoneLink.onStateChange((state) => {
  if (state === 'connected') {
    for (const server of [...servers.values()]) server.reopen();
  } else {
    for (const receiver of [...receivers.values()]) receiver.close(new Error('Socket is closed'));
  }
});

/** Receives the phone's events for one socket. */
interface Receiver extends Pick<TcpSocket, 'isClosed' | 'onData' | 'onClose'> {
  receive(bytes: Uint8Array): void;
  close(error: Error | null): void;
}

function createReceiver(id: number): Receiver {
  const data = createEmitter<[Uint8Array]>();
  const closing = createEmitter<[Error | null]>();
  let buffered: Uint8Array[] | null = [];
  let end: { error: Error | null } | null = null;
  const receiver: Receiver = {
    get isClosed() {
      return end !== null;
    },
    receive: (bytes) => (buffered ? void buffered.push(bytes) : data.emit(bytes)),
    close(error) {
      if (end) return;
      end = { error };
      receivers.delete(id);
      closing.emit(error);
    },
    onData(listener) {
      const stop = data.listen(listener);
      const early = buffered ?? [];
      buffered = null;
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
  receivers.set(id, receiver);
  return receiver;
}

function createSocket(id: number, receiver: Receiver, ends: SocketEnds): TcpSocket {
  return {
    ends,
    get isClosed() {
      return receiver.isClosed;
    },
    onData: receiver.onData,
    onClose: receiver.onClose,
    async write(bytes) {
      if (receiver.isClosed) throw new Error('Socket is closed');
      try {
        await callPhone('tcpWrite', id, bytes);
      } catch (error) {
        throw error instanceof PhoneLostError ? new Error('Socket is closed') : error;
      }
    },
    async end() {
      if (!receiver.isClosed) await callPhone('tcpEnd', id);
    },
    destroy() {
      if (receiver.isClosed) return;
      receiver.close(null);
      callPhone('tcpDestroy', id).catch(() => {}); // a lost phone has already closed the socket
    },
  };
}

/** Throws if there is no answer. */
export async function connectTcp(target: TcpTarget): Promise<TcpSocket> {
  const id = nextPhoneId();
  const receiver = createReceiver(id);
  try {
    return createSocket(id, receiver, await callPhone('tcpConnect', id, target));
  } catch (error) {
    receivers.delete(id);
    throw error;
  }
}

/** Opens a server on the phone's own address. */
export async function listenTcp(port: number, accept: (socket: TcpSocket) => void): Promise<TcpServer> {
  const id = nextPhoneId();
  const closing = createEmitter<[Error]>();
  let boundPort: number | null = null;
  servers.set(id, {
    accept,
    reopen() {
      if (boundPort === null) return; // the first attempt is still in progress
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
