import { createCipheriv } from 'node:crypto';
import { describe, expect, it } from 'vitest';
import { aesDecrypt, aesEncrypt } from './aes';

const key = '2b7e151628aed2a6abf7158809cf4f3c';
const otherKey = '2c7e151628aed2a6abf7158809cf4f3c'; // starts with 2c instead of 2b
const firstIv = Uint8Array.of(0, 1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 13, 14, 15);

/** All packets in one direction form a chain: each one's initialisation vector (IV) comes from the previous one. */
describe('a chain of packets', () => {
  // Their lengths are multiples of 16 bytes. The "ü" takes two.
  const packets = ['exactly 16 bytes', 'Küche          ', 'a longer one that has 32 bytes..'].map((text) =>
    Buffer.from(text),
  );
  /** Returns Node's own cipher, which continues the chain with every call of `update`. */
  const startNodeCipher = () =>
    createCipheriv('aes-128-cbc', Buffer.from(key, 'hex'), firstIv).setAutoPadding(false);

  it('is encrypted in the same way as by Node', async () => {
    const nodeCipher = startNodeCipher();
    let iv: Uint8Array = firstIv;
    for (const packet of packets) {
      const encrypted = await aesEncrypt(packet, key, iv);
      expect(Buffer.from(encrypted.data)).toEqual(nodeCipher.update(packet));
      iv = encrypted.iv;
    }
  });

  it('can be decrypted', async () => {
    const nodeCipher = startNodeCipher();
    let iv: Uint8Array = firstIv;
    for (const packet of packets) {
      const decrypted = await aesDecrypt(nodeCipher.update(packet), key, iv);
      expect(Buffer.from(decrypted.data)).toEqual(packet);
      iv = decrypted.iv;
    }
  });
});

describe('encryption and decryption reject', () => {
  const block = new Uint8Array(16);

  it.each([
    ['a key that is too long', { data: block, key: key.repeat(2), iv: firstIv }],
    ['a key that is not hexadecimal', { data: block, key: 'g'.repeat(32), iv: firstIv }],
    ['an initialisation vector that is too short', { data: block, key, iv: firstIv.subarray(8) }],
    ['an incomplete block', { data: new Uint8Array(24), key, iv: firstIv }],
    ['empty data', { data: new Uint8Array(), key, iv: firstIv }],
  ])('%s', async (_, given) => {
    await expect(aesDecrypt(given.data, given.key, given.iv)).rejects.toThrow();
    await expect(aesEncrypt(given.data, given.key, given.iv)).rejects.toThrow();
  });
});

// Packets have no checksum. But data that was decrypted with a wrong key is random, and hardly ever valid UTF-8.
it('a wrong key is detected, because the result is not a text', async () => {
  const text = Buffer.from('{"type":"status","status":"on"}.');
  const { data } = await aesEncrypt(text, key, firstIv);

  await expect(aesDecrypt(data, otherKey, firstIv)).rejects.toThrow();
});
