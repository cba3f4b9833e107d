import { vi } from 'vitest';
import { EncryptedLink } from '../../../../simulated-home/devices/encryptedLink';
import { PretendDevice, type PretendSocket } from './PretendDevice';

/** A device of the first generation that sends data only when a test calls `send`. */
export class ManualDevice extends PretendDevice {
  /** What the device would send: its identification, then its half of the initialisation vectors, then messages. */
  readonly outbox: Buffer[] = [];
  #link: EncryptedLink | undefined;
  #write = (_bytes: Uint8Array) => {};

  override shakeHands(socket: PretendSocket, write: (bytes: Uint8Array) => void): void {
    this.sockets.add(socket);
    this.#write = write;
    this.outbox.length = 0;
    this.#link = new EncryptedLink({
      ident: { unit_id: this.id },
      aesKey: this.record.aesKey!,
      createIvHalf: () => Buffer.alloc(8, 9),
      send: (packet) => this.outbox.push(packet),
      onMessage: ({ type }) => this.receivedTypes.push(String(type)),
    });
  }

  override receive(_socket: PretendSocket, bytes: Uint8Array): void {
    this.#link?.receive(Buffer.from(bytes));
  }

  /** Adds a state report to the outbox. */
  reportState(state: Record<string, unknown>): void {
    this.#link?.send({ type: 'status', ...state });
  }

  /** Sends these bytes, or everything in the outbox at once, and lets the app process them. */
  async send(bytes: Uint8Array = Buffer.concat(this.outbox.splice(0))): Promise<void> {
    this.#write(Uint8Array.from(bytes));
    await vi.advanceTimersByTimeAsync(0);
  }

  /** Sends the rest of a handshake, and a first report, which proves that the device has the right key. */
  async completeHandshake(): Promise<void> {
    await this.send();
    this.reportState({});
    await this.send();
  }
}
