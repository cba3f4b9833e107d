import { CipherChain } from './cipher.ts';
import { encodeFrame, FrameReader, FrameType } from './frames.ts';

export interface EncryptedLinkOptions {
  ident: Record<string, string>;
  aesKey: string;
  /** Returns the device's half of the initialisation vectors: 8 random bytes. */
  createIvHalf: () => Buffer;
  send: (bytes: Buffer) => void;
  onMessage: (message: Record<string, unknown>) => void;
}

/**
 * The device's end of a connection to a phone. The device identifies itself first. Then each side sends half of the
 * initialisation vectors, and all further messages are encrypted.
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

  /** Handles received bytes. Throws if the phone doesn't have the device's key. */
  receive(chunk: Buffer): void {
    const { aesKey, send, onMessage } = this.#options;
    for (const { type, payload } of this.#reader.push(chunk)) {
      if (type === FrameType.iv && !this.isOpen) {
        const half = this.#options.createIvHalf();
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
