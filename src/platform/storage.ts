import { callPhone } from './phoneLink';

export interface KeyValueStorage {
  getItem(key: string): Promise<string | null>;
  setItem(key: string, value: string): Promise<void>;
  removeItem(key: string): Promise<void>;
}

const encoder = new TextEncoder();
const decoder = new TextDecoder('utf-8', { ignoreBOM: true });
const toText = (content: Uint8Array | null) => content && decoder.decode(content);

/** Each `instance` has its own keys. */
export function openStorage(instance: string): KeyValueStorage {
  return {
    getItem: async (key) => toText(await callPhone('storageGet', instance, key)),
    setItem: (key, value) => callPhone('storageSet', instance, key, encoder.encode(value)),
    removeItem: (key) => callPhone('storageRemove', instance, key),
  };
}

/** Stores tokens, passwords and keys in files that only the user can read. */
export const secureStorage: KeyValueStorage = {
  getItem: async (key) => toText(await callPhone('secretGet', key)),
  setItem: (key, value) => callPhone('secretSet', key, encoder.encode(value)),
  removeItem: (key) => callPhone('secretRemove', key),
};
