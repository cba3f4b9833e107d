import { vi } from 'vitest';
import { EncryptedLink } from '../../../../simulated-home/devices/encryptedLink';
import { FrameType } from '../../../../simulated-home/devices/frames';
import { PretendDevice, type PretendSocket } from './PretendDevice';

/**
 * A device of the first generation that sends only what a test passes to `send`. Its handshake consists of its
 * identification and its half of the initialisation vectors. Encrypted reports follow.
 */
export class ManualDevice extends PretendDevice {
  /** The packets that the device would have sent by now. */
  #outbox: Buffer[] = [];
  #link: EncryptedLink | undefined;
  #write = (_bytes: Uint8Array) => {};

  override shakeHands(socket: PretendSocket, write: (bytes: Uint8Array) => void): void {
    this.sockets.add(socket);
    this.#write = write;
    this.#outbox = [];
    this.#link = new EncryptedLink({
      ident: { unit_id: this.id },
      aesKey: this.record.aesKey!,
      createIvHalf: () => Buffer.alloc(8, 9),
      send: (packet) => this.#outbox.push(packet),
      onMessage: ({ type }) => this.receivedTypes.push(String(type)),
    });
  }

  override receive(_socket: PretendSocket, bytes: Uint8Array): void {
    this.#link?.receive(Buffer.from(bytes));
  }

  /** Returns the first packet of the handshake, which contains the device's id. */
  identification(): Buffer {
    return this.#takePacket(FrameType.plain);
  }

  /** Returns the last packet of the handshake. The device creates it when the app has sent its own half. */
  halfOfVectors(): Buffer {
    return this.#takePacket(FrameType.iv);
  }

  /** Returns a report that is encrypted with the device's key. */
  report(state: Record<string, unknown>): Buffer {
    this.#link?.send({ type: 'status', ...state });
    return this.#takePacket(FrameType.encrypted);
  }

  #takePacket(type: number): Buffer {
    const packet = this.#outbox.shift();
    if (packet?.[3] !== type) throw new Error(`The device can't send a packet of type ${type} now`);
    return packet;
  }

  /** Sends data in a single chunk, and lets the app process it. */
  async send(...data: Uint8Array[]): Promise<void> {
    this.#write(Uint8Array.from(Buffer.concat(data)));
    await vi.advanceTimersByTimeAsync(0);
  }

  /** Goes through the whole handshake, and sends a first report, which proves that the device has the right key. */
  async completeHandshake(): Promise<void> {
    await this.send(this.identification());
    await this.send(this.halfOfVectors(), this.report({}));
  }
}
