import { createCipheriv, createDecipheriv } from 'node:crypto';

const BLOCK = 16;

/** Pads a text with spaces to whole blocks, because the cipher's own padding is turned off. */
function fillBlocks(text: string): Buffer {
  const bytes = Buffer.from(text, 'utf8');
  return Buffer.concat([bytes], Math.ceil(bytes.length / BLOCK) * BLOCK).fill(' ', bytes.length);
}

/**
 * The AES-128-CBC encryption for one direction of a link. Each message uses the last encrypted block of the previous
 * message as its initialisation vector.
 */
export class CipherChain {
  #key: Buffer;
  #iv: Buffer;

  constructor(aesKey: string, iv: Buffer) {
    this.#key = Buffer.from(aesKey, 'hex');
    this.#iv = iv;
  }

  encrypt(text: string): Buffer {
    const cipher = createCipheriv('aes-128-cbc', this.#key, this.#iv).setAutoPadding(false);
    const bytes = Buffer.concat([cipher.update(fillBlocks(text)), cipher.final()]);
    this.#iv = bytes.subarray(-BLOCK);
    return bytes;
  }

  decrypt(bytes: Buffer): string {
    if (bytes.length === 0) throw new Error('The encrypted message is empty');
    const decipher = createDecipheriv('aes-128-cbc', this.#key, this.#iv).setAutoPadding(false);
    const text = Buffer.concat([decipher.update(bytes), decipher.final()]).toString('utf8');
    this.#iv = bytes.subarray(-BLOCK);
    return text;
  }
}

/** The initialisation vector of all announcements. It is fixed, because announcements have no handshake. */
const ANNOUNCEMENT_IV = Buffer.from('b0e2c51fa8d04bc2e91f5a03dcb8e4f1', 'hex');

export function encryptAnnouncement(aesKey: string, text: string): string {
  return new CipherChain(aesKey, ANNOUNCEMENT_IV).encrypt(text).toString('base64');
}
