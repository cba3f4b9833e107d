import { expect, it, vi } from 'vitest';
import { storedTexts } from './testing/fakeStorage';

vi.mock('#/platform/storage', () => import('./testing/fakeStorage'));

it('an administrator’s choice to see technical details survives a restart of the app', async () => {
  storedTexts.clear();
  const { getIsDebugState, toggleIsDebugState } = await startApp();
  expect(getIsDebugState()).toBe(false);

  toggleIsDebugState();
  const restarted = await startApp();

  expect(restarted.isDebug).toBe(true);
});

/** Loads the store as a new run of the app does, and waits until it has read what the phone has stored. */
async function startApp() {
  vi.resetModules();
  const { useDebugStore } = await import('./debugStore');
  await vi.waitFor(() => expect(useDebugStore.persist.hasHydrated()).toBe(true));
  return useDebugStore.getState();
}
