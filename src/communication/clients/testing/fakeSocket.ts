import { createEmitter } from '#/platform/emitter';
import type { TcpSocket } from '#/platform/tcp';

/** A device's socket without a network: the test is its other end. */
export interface FakeSocket extends TcpSocket {
  /** What the app wrote, one entry a packet. */
  readonly written: Uint8Array[];
  /** Bytes from the device. */
  receive(bytes: Uint8Array): void;
  /** The link breaks, or ends in peace. */
  fail(error: Error | null): void;
  /** Ended in peace, with everything written before it. */
  readonly isEnded: boolean;
}

export function createFakeSocket(
  onWrite: (bytes: Uint8Array) => void = () => {},
  address = '127.0.20.1',
): FakeSocket {
  const data = createEmitter<[Uint8Array]>();
  const closing = createEmitter<[Error | null]>();
  const written: Uint8Array[] = [];
  let isClosed = false;
  let isEnded = false;
  const close = (error: Error | null) => {
    if (isClosed) return;
    isClosed = true;
    closing.emit(error);
  };
  const end = { address, port: 1 };
  return {
    ends: { local: end, remote: end },
    written,
    get isClosed() {
      return isClosed;
    },
    get isEnded() {
      return isEnded;
    },
    onData: data.listen,
    onClose: closing.listen,
    async write(bytes) {
      await null; // as over a network, it takes a moment
      if (isClosed || isEnded) throw new Error('Socket is closed');
      written.push(bytes);
      onWrite(bytes);
    },
    async end() {
      isEnded = true;
    },
    destroy: () => close(null),
    receive: data.emit,
    fail: close,
  };
}
