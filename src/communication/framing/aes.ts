import { cbc } from '@noble/ciphers/aes.js';
import { hexToBytes } from '@noble/ciphers/utils.js';

export { randomBytes as generatePseudoRandomBytes } from '#/platform/random';

const BLOCK_BYTES = 16;

export interface AesResult {
  data: Uint8Array;
  /** The vector for the next packet in the same direction: the last block of this packet's ciphertext. */
  iv: Uint8Array;
}

const utf8 = new TextDecoder('utf-8', { fatal: true });

/** Returns an AES-128-CBC cipher without padding, as devices use it. The text must fill whole blocks. */
function cipherOf(key: string, iv: Uint8Array) {
  const keyBytes = hexToBytes(key);
  if (keyBytes.length !== BLOCK_BYTES) throw new Error('The key must have 32 hexadecimal digits');
  return cbc(keyBytes, iv, { disablePadding: true });
}

const lastBlock = (ciphertext: Uint8Array): Uint8Array => {
  if (ciphertext.length < BLOCK_BYTES) throw new Error(`The ciphertext has fewer than ${BLOCK_BYTES} bytes`);
  return ciphertext.slice(-BLOCK_BYTES);
};

/** @param key 32 hexadecimal digits */
export async function aesEncrypt(plaintext: Uint8Array, key: string, iv: Uint8Array): Promise<AesResult> {
  const data = cipherOf(key, iv).encrypt(plaintext);
  return { data, iv: lastBlock(data) };
}

/** Rejects if the result isn't valid text, which is the only sign of a wrong key. */
export async function aesDecrypt(ciphertext: Uint8Array, key: string, iv: Uint8Array): Promise<AesResult> {
  const nextIv = lastBlock(ciphertext);
  const data = cipherOf(key, iv).decrypt(ciphertext);
  utf8.decode(data);
  return { data, iv: nextIv };
}
