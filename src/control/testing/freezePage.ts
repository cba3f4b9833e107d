import { vi } from 'vitest';

/** Simulates a frozen page. When it continues, all timers that have expired in the meantime fire at once. */
export async function freezePage(milliseconds: number): Promise<void> {
  // Vitest's fake clock can jump, but `vi` has no function for it.
  const { clock } = Date as unknown as { clock: { jump(milliseconds: number): void } };
  clock.jump(milliseconds);
  await vi.advanceTimersByTimeAsync(0);
}
