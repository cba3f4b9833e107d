import { createEmitter } from '#/platform/emitter';
import type { TcpSocket } from '#/platform/tcp';

/** A device's socket without a network. The test acts as the device. */
export interface FakeSocket extends TcpSocket {
  /** What the app has sent, one entry per packet. */
  readonly written: Uint8Array[];
  /** Simulates data from the device. */
  receive(bytes: Uint8Array): void;
  /** Closes the connection from the device's side. The error is null for a normal end. */
  fail(error: Error | null): void;
  /** Whether the app has ended the connection normally, after it had sent everything. */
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
