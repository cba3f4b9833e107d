import { createCipheriv } from 'node:crypto';
import { describe, expect, it } from 'vitest';
import { aesDecrypt, aesEncrypt } from './aes';
import { pad } from './packet';

const key = '2b7e151628aed2a6abf7158809cf4f3c';
const iv = Uint8Array.of(0, 1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 13, 14, 15);
const BLOCK = 16;

describe('a series of packets', () => {
  const texts = ['exactly 16 bytes', 'a text that needs three whole blocks', 'Küche'];

  it('is encrypted as by another implementation', async () => {
    const otherCipher = createCipheriv('aes-128-cbc', Buffer.from(key, 'hex'), iv).setAutoPadding(false);
    let nextIv: Uint8Array = iv;
    for (const text of texts) {
      const encrypted = await aesEncrypt(pad(text), key, nextIv);
      expect(Buffer.from(encrypted.data)).toEqual(otherCipher.update(pad(text)));
      nextIv = encrypted.iv;
    }
  });

  it('can be decrypted', async () => {
    const otherCipher = createCipheriv('aes-128-cbc', Buffer.from(key, 'hex'), iv).setAutoPadding(false);
    let nextIv: Uint8Array = iv;
    for (const text of texts) {
      const decrypted = await aesDecrypt(otherCipher.update(pad(text)), key, nextIv);
      expect(Buffer.from(decrypted.data).toString().trimEnd()).toBe(text);
      nextIv = decrypted.iv;
    }
  });
});

it.each([
  ['a key that is too long', { data: new Uint8Array(BLOCK), key: key.repeat(2), iv }],
  ['a key that is not hexadecimal', { data: new Uint8Array(BLOCK), key: 'g'.repeat(32), iv }],
  ['an initialisation vector that is too short', { data: new Uint8Array(BLOCK), key, iv: iv.subarray(8) }],
  ['an incomplete block', { data: new Uint8Array(1.5 * BLOCK), key, iv }],
  ['empty data', { data: new Uint8Array(), key, iv }],
])('rejects %s', async (_, given) => {
  await expect(aesDecrypt(given.data, given.key, given.iv)).rejects.toThrow();
  await expect(aesEncrypt(given.data, given.key, given.iv)).rejects.toThrow();
});

it('detects a wrong key', async () => {
  const { data } = await aesEncrypt(pad('{"type":"status","status":"on"}'), key, iv);
  const otherKey = key.replace('2b', '2c');

  await expect(aesDecrypt(data, otherKey, iv)).rejects.toThrow();
});
