import { vi } from 'vitest';
import type { PretendHome } from '#/communication/managers/testing/PretendHome';

/** Lets the phone reach its home and the cloud again, and waits until everything has reconnected. */
export async function repairNetwork(home: PretendHome): Promise<void> {
  home.isNetworkDead = false;
  home.cloud.sendEvent('connect');
  await vi.advanceTimersByTimeAsync(60_000);
}
