import { createCipheriv } from 'node:crypto';
import { describe, expect, it } from 'vitest';
import { aesDecrypt, aesEncrypt } from './aes';

const key = '2b7e151628aed2a6abf7158809cf4f3c';
const otherKey = '2c7e151628aed2a6abf7158809cf4f3c'; // starts with 2c instead of 2b
const firstIv = Uint8Array.of(0, 1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 13, 14, 15);

// Each packet's initialisation vector (IV) comes from the previous one, so all packets are encrypted like one long text.
describe('two packets', () => {
  const first = Buffer.from('Küche: a text of 32 bytes      '); // the "ü" takes two
  const second = Buffer.from('exactly 16 bytes');
  const cipher = createCipheriv('aes-128-cbc', Buffer.from(key, 'hex'), firstIv).setAutoPadding(false);
  const encryptedByNode = cipher.update(Buffer.concat([first, second]));

  it('are encrypted as Node encrypts a single text', async () => {
    const { data: firstData, iv } = await aesEncrypt(first, key, firstIv);
    const { data: secondData } = await aesEncrypt(second, key, iv);

    expect(Buffer.concat([firstData, secondData])).toEqual(encryptedByNode);
  });

  it('can be decrypted one after the other', async () => {
    const { data: firstData, iv } = await aesDecrypt(encryptedByNode.subarray(0, 32), key, firstIv);
    const { data: secondData } = await aesDecrypt(encryptedByNode.subarray(32), key, iv);

    expect(Buffer.from(firstData)).toEqual(first);
    expect(Buffer.from(secondData)).toEqual(second);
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
