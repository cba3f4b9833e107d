import { createCipheriv } from 'node:crypto';
import { expect, test } from 'vitest';
import { aesDecrypt, aesEncrypt } from './aes';
import { pad } from './packet';

const key = '2b7e151628aed2a6abf7158809cf4f3c';
const iv = Uint8Array.from({ length: 16 }, (_, at) => at);

test('encrypts several packets like another implementation', async () => {
  const cipher = createCipheriv('aes-128-cbc', Buffer.from(key, 'hex'), iv).setAutoPadding(false);
  const texts = ['exactly 16 bytes', 'a text that needs three whole blocks', 'Küche'];
  let sending: Uint8Array = iv;
  let receiving: Uint8Array = iv;
  for (const text of texts) {
    const encrypted = await aesEncrypt(pad(text), key, sending);
    expect(Buffer.from(encrypted.data)).toEqual(cipher.update(pad(text)));
    const decrypted = await aesDecrypt(encrypted.data, key, receiving);
    expect(Buffer.from(decrypted.data).toString().trimEnd()).toBe(text);
    sending = encrypted.iv;
    receiving = decrypted.iv;
  }
});

test.each([
  ['a key that is too long', new Uint8Array(16), key.repeat(2), iv],
  ['a key that is not hexadecimal', new Uint8Array(16), 'g'.repeat(32), iv],
  ['a vector that is too short', new Uint8Array(16), key, iv.subarray(8)],
  ['an incomplete block', new Uint8Array(24), key, iv],
  ['empty data', new Uint8Array(), key, iv],
])('rejects %s', async (_, data, badKey, badIv) => {
  await expect(aesDecrypt(data, badKey, badIv)).rejects.toThrow();
  await expect(aesEncrypt(data, badKey, badIv)).rejects.toThrow();
});

test('detects a wrong key', async () => {
  const { data } = await aesEncrypt(pad('{"type":"status","status":"on"}'), key, iv);
  await expect(aesDecrypt(data, key.replace('2b', '2c'), iv)).rejects.toThrow();
});
