import type { Address } from '../../phone/calls';
import { createEmitter } from './emitter';
import { callPhone, nextPhoneId, PhoneLostError, phoneEvents, phoneLink } from './phoneLink';

/**
 * A UDP socket on the phone. If the app loses its connection to the phone, the socket is bound to the same port again
 * after the reconnect.
 */
export interface UdpSocket {
  readonly port: number;
  onMessage(listener: (bytes: Uint8Array, from: Address) => void): () => void;
  /** `error` is set if the phone had to close the socket. */
  onClose(listener: (error: Error | null) => void): () => void;
  /** Sends a datagram. "255.255.255.255" or the subnet's broadcast address reach every listener in the home network. */
  send(bytes: Uint8Array, to: Address): Promise<void>;
  close(): Promise<void>;
}

interface Entry {
  receive(bytes: Uint8Array, from: Address): void;
  close(error: Error | null): void;
  reopen(): void;
}
const sockets = new Map<number, Entry>();

phoneEvents.udpMessage.listen((id, bytes, from) => sockets.get(id)?.receive(bytes, from));
phoneEvents.udpClosed.listen((id, error) => sockets.get(id)?.close(error === null ? null : new Error(error)));
phoneLink.onStateChange((state) => {
  if (state === 'connected') for (const socket of [...sockets.values()]) socket.reopen();
});

/** Binds a port that other sockets may share. 0 takes any free port. */
export async function openUdp(port: number): Promise<UdpSocket> {
  const id = nextPhoneId();
  const received = createEmitter<[Uint8Array, Address]>();
  const closed = createEmitter<[Error | null]>();
  let boundPort: number | null = null;
  const close = (error: Error | null) => {
    if (sockets.delete(id)) closed.emit(error);
  };
  sockets.set(id, {
    receive: received.emit,
    close,
    reopen() {
      if (boundPort === null) return; // the first attempt is still in progress
      callPhone('udpOpen', id, boundPort).catch((error) => {
        if (!(error instanceof PhoneLostError)) close(error);
      });
    },
  });
  try {
    boundPort = (await callPhone('udpOpen', id, port)).port;
  } catch (error) {
    sockets.delete(id);
    throw error;
  }
  return {
    port: boundPort,
    onMessage: received.listen,
    onClose: closed.listen,
    async send(bytes, to) {
      if (!sockets.has(id)) throw new Error('Socket is closed');
      await callPhone('udpSend', id, bytes, to);
    },
    async close() {
      if (!sockets.has(id)) return;
      close(null);
      if (phoneLink.state === 'connected') await callPhone('udpClose', id);
    },
  };
}
