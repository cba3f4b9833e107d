import { CipherChain } from './cipher.ts';
import { encodeFrame, FrameReader, FrameType } from './frames.ts';

export interface EncryptedLinkOptions {
  ident: Record<string, string>;
  aesKey: string;
  /** Draws this half of the first vectors: 8 random bytes. */
  drawHalf: () => Buffer;
  send: (bytes: Buffer) => void;
  onMessage: (message: Record<string, unknown>) => void;
}

/**
 * The device's end of a connection to a phone. It says who it is, both sides draw half of the
 * first vectors, and from then on every message is encrypted.
 */
export class EncryptedLink {
  #options: EncryptedLinkOptions;
  #reader = new FrameReader();
  #sending: CipherChain | null = null;
  #receiving: CipherChain | null = null;

  constructor(options: EncryptedLinkOptions) {
    this.#options = options;
    const ident = JSON.stringify({ type: 'ident', ident: options.ident });
    options.send(encodeFrame(FrameType.plain, Buffer.from(ident)));
  }

  get isOpen(): boolean {
    return this.#sending !== null;
  }

  /** Takes received bytes; throws when the other end does not hold the device's key. */
  receive(chunk: Buffer): void {
    const { aesKey, drawHalf, send, onMessage } = this.#options;
    for (const { type, payload } of this.#reader.push(chunk)) {
      if (type === FrameType.iv && !this.isOpen) {
        const half = drawHalf();
        this.#receiving = new CipherChain(aesKey, Buffer.concat([payload, half]));
        this.#sending = new CipherChain(aesKey, Buffer.concat([half, payload]));
        send(encodeFrame(FrameType.iv, half));
      } else if (type === FrameType.encrypted && this.#receiving) {
        onMessage(JSON.parse(this.#receiving.decrypt(payload)));
      }
    }
  }

  send(message: Record<string, unknown>): void {
    if (!this.#sending) return;
    this.#options.send(encodeFrame(FrameType.encrypted, this.#sending.encrypt(JSON.stringify(message))));
  }
}
