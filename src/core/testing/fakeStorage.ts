import type { KeyValueStorage } from '#/platform/storage';

/** `vi.resetModules` loads this module again, but the phone's storage has to survive that. */
const phone = globalThis as { storedTexts?: Map<string, string> };
phone.storedTexts ??= new Map();

/**
 * What the app has stored on the phone, by key. A test that uses it has to replace the phone's storage:
 *
 *     vi.mock('#/platform/storage', () => import('#/core/testing/fakeStorage'));
 */
export const storedTexts = phone.storedTexts;

export const openStorage = (): KeyValueStorage => ({
  getItem: async (key) => storedTexts.get(key) ?? null,
  setItem: async (key, value) => void storedTexts.set(key, value),
  removeItem: async (key) => void storedTexts.delete(key),
});
