import { cbc } from '@noble/ciphers/aes.js';
import { hexToBytes } from '@noble/ciphers/utils.js';

export { randomBytes as generatePseudoRandomBytes } from '#/platform/random';

const BLOCK_BYTES = 16;

export interface AesResult {
  data: Uint8Array;
  /** For the next packet in the same direction: the last block of this one's ciphertext. */
  iv: Uint8Array;
}

const utf8 = new TextDecoder('utf-8', { fatal: true });

/** AES-128-CBC. Devices add no padding, so the text has to fill whole blocks. */
function cipherOf(key: string, iv: Uint8Array) {
  const keyBytes = hexToBytes(key);
  if (keyBytes.length !== BLOCK_BYTES) throw new Error('The key must have 32 hexadecimal digits');
  return cbc(keyBytes, iv, { disablePadding: true });
}

const lastBlock = (ciphertext: Uint8Array): Uint8Array => {
  if (ciphertext.length < BLOCK_BYTES) throw new Error('There is no whole block');
  return ciphertext.slice(-BLOCK_BYTES);
};

/** @param key 32 hexadecimal digits */
export async function aesEncrypt(plaintext: Uint8Array, key: string, iv: Uint8Array): Promise<AesResult> {
  const data = cipherOf(key, iv).encrypt(plaintext);
  return { data, iv: lastBlock(data) };
}

/** Fails as well when no text comes out, the one sign of a wrong key. */
export async function aesDecrypt(ciphertext: Uint8Array, key: string, iv: Uint8Array): Promise<AesResult> {
  const nextIv = lastBlock(ciphertext);
  const data = cipherOf(key, iv).decrypt(ciphertext);
  utf8.decode(data);
  return { data, iv: nextIv };
}
