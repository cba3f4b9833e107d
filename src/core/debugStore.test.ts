import { expect, test, vi } from 'vitest';

const stored = new Map<string, string>();
vi.mock('./appStorage', () => ({
  appAsyncStorage: {
    getItem: async (key: string) => stored.get(key) ?? null,
    setItem: async (key: string, value: string) => void stored.set(key, value),
  },
}));

async function startApp() {
  vi.resetModules();
  const { useDebugStore } = await import('./debugStore');
  await vi.waitFor(() => expect(useDebugStore.persist.hasHydrated()).toBe(true));
  return useDebugStore.getState();
}

test('the switch for technical details survives a restart', async () => {
  const { getIsDebugState, toggleIsDebugState } = await startApp();
  expect(getIsDebugState()).toBe(false);
  toggleIsDebugState();
  expect((await startApp()).isDebug).toBe(true);
});
