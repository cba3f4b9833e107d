import { cbc } from '@noble/ciphers/aes.js';
import { TRACE_ENCRYPTION_IV, TRACE_ENCRYPTION_KEY } from '../environment';

export interface TraceCipher {
  /** Base64 of the ciphertext. */
  encrypt(text: string): string;
  decrypt(base64: string): string;
}

const encoder = new TextEncoder();
const decoder = new TextDecoder('utf-8', { fatal: true });

/**
 * Returns the AES-CBC cipher for traces, or null if the build has no keys. Developers need the same keys to read the
 * traces.
 */
export function createTraceCipher(key = TRACE_ENCRYPTION_KEY, iv = TRACE_ENCRYPTION_IV): TraceCipher | null {
  if (!key || !iv) return null;
  const cipher = () => cbc(encoder.encode(key), encoder.encode(iv));
  return {
    encrypt: (text) => toBase64(cipher().encrypt(encoder.encode(text))),
    decrypt: (base64) => decoder.decode(cipher().decrypt(fromBase64(base64))),
  };
}

function toBase64(bytes: Uint8Array): string {
  let characters = '';
  for (const byte of bytes) characters += String.fromCharCode(byte);
  return btoa(characters);
}

const fromBase64 = (text: string) => Uint8Array.from(atob(text), (character) => character.charCodeAt(0));
