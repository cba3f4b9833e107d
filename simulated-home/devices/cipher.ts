import { createCipheriv, createDecipheriv } from 'node:crypto';

const BLOCK = 16;

/** Texts are filled up to whole blocks with spaces; the cipher itself adds nothing. */
function fillBlocks(text: string): Buffer {
  const bytes = Buffer.from(text, 'utf8');
  return Buffer.concat([bytes], Math.ceil(bytes.length / BLOCK) * BLOCK).fill(' ', bytes.length);
}

/**
 * One direction of a link: AES-128-CBC that goes on from message to message, each one
 * starting from the last block of the ciphertext before it.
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
    if (bytes.length === 0) throw new Error('An encrypted message without content');
    const decipher = createDecipheriv('aes-128-cbc', this.#key, this.#iv).setAutoPadding(false);
    const text = Buffer.concat([decipher.update(bytes), decipher.final()]).toString('utf8');
    this.#iv = bytes.subarray(-BLOCK);
    return text;
  }
}

/** Announcements have no handshake: all devices and apps start them from this vector. */
const ANNOUNCEMENT_IV = Buffer.from('b0e2c51fa8d04bc2e91f5a03dcb8e4f1', 'hex');

export function encryptAnnouncement(aesKey: string, text: string): string {
  return new CipherChain(aesKey, ANNOUNCEMENT_IV).encrypt(text).toString('base64');
}
