import { expect } from 'vitest';
import { useDeviceStateStore } from '#/communication/connections/deviceStateStore';
import type { TestHome } from './openTestHome';

/** Checks that nothing in the app refers to a removed device any more. */
export function expectNoTraceOf(localDeviceId: string, home: TestHome): void {
  // The sync's record of the removal stays, because it keeps other phones from undoing the removal.
  const { settingsSync: _, ...state } = home.store.getState();
  expect(JSON.stringify([state, useDeviceStateStore.getState()])).not.toContain(`"${localDeviceId}"`);
}
