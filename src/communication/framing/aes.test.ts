import { createCipheriv } from 'node:crypto';
import { expect, test } from 'vitest';
import { aesDecrypt, aesEncrypt } from './aes';
import { pad } from './packet';

const key = '2b7e151628aed2a6abf7158809cf4f3c';
const iv = Uint8Array.from({ length: 16 }, (_, at) => at);

test('encrypts as another implementation does, packet after packet', async () => {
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
  ['a longer key', new Uint8Array(16), key.repeat(2), iv],
  ['a key that is no hexadecimal text', new Uint8Array(16), 'g'.repeat(32), iv],
  ['a short vector', new Uint8Array(16), key, iv.subarray(8)],
  ['half a block', new Uint8Array(24), key, iv],
  ['nothing', new Uint8Array(), key, iv],
])('refuses %s', async (_, data, badKey, badIv) => {
  await expect(aesDecrypt(data, badKey, badIv)).rejects.toThrow();
  await expect(aesEncrypt(data, badKey, badIv)).rejects.toThrow();
});

test('notices a wrong key', async () => {
  const { data } = await aesEncrypt(pad('{"type":"status","status":"on"}'), key, iv);
  await expect(aesDecrypt(data, key.replace('2b', '2c'), iv)).rejects.toThrow();
});
