import type { Address } from '../../phone/calls';
import { createEmitter } from './emitter';
import { callPhone, nextPhoneId, phoneEvents, phoneLink } from './phoneLink';

export interface UdpSocket {
  readonly port: number;
  onMessage(listener: (bytes: Uint8Array, from: Address) => void): () => void;
  onClose(listener: (error: Error | null) => void): () => void;
  /** Broadcast addresses ("255.255.255.255" or the subnet's) reach every listener at home. */
  send(bytes: Uint8Array, to: Address): Promise<void>;
  close(): Promise<void>;
}

interface Entry {
  receive(bytes: Uint8Array, from: Address): void;
  close(error: Error | null): void;
}
const sockets = new Map<number, Entry>();

phoneEvents.udpMessage.listen((id, bytes, from) => sockets.get(id)?.receive(bytes, from));
phoneEvents.udpClosed.listen((id, error) => sockets.get(id)?.close(error === null ? null : new Error(error)));
phoneLink.onStateChange((state) => {
  if (state === 'connected') return;
  for (const socket of [...sockets.values()]) socket.close(new Error('Socket is closed'));
});

/** Binds a port that others may share; 0 takes any free one. */
export async function openUdp(port: number): Promise<UdpSocket> {
  const id = nextPhoneId();
  const received = createEmitter<[Uint8Array, Address]>();
  const closed = createEmitter<[Error | null]>();
  sockets.set(id, {
    receive: received.emit,
    close(error) {
      if (sockets.delete(id)) closed.emit(error);
    },
  });
  try {
    const bound = await callPhone('udpOpen', id, port);
    return {
      port: bound.port,
      onMessage: received.listen,
      onClose: closed.listen,
      async send(bytes, to) {
        if (!sockets.has(id)) throw new Error('Socket is closed');
        await callPhone('udpSend', id, bytes, to);
      },
      async close() {
        const socket = sockets.get(id);
        if (!socket) return;
        socket.close(null);
        await callPhone('udpClose', id);
      },
    };
  } catch (error) {
    sockets.delete(id);
    throw error;
  }
}
