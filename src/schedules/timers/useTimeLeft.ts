import { useSyncExternalStore } from 'react';
import { cloudTime } from '#/core/cloudTime';
import type { Timer } from '#/devices/schedules/timersSlice';

const TICK_MS = 100;

function subscribeToTicks(onTick: () => void): () => void {
  const interval = setInterval(onTick, TICK_MS);
  return () => clearInterval(interval);
}

const subscribeToNothing = () => () => {};

/**
 * Calls `compute` with the milliseconds that a timer has left, or 0 if it isn't running, and returns the result. The
 * component renders again only when the result changes. Only the clock decides when a timer has ended, because the
 * cloud and other phones may reset `runningUntil` much later.
 */
export const useTimeLeft = <T extends number | boolean>(
  { runningUntil }: Timer,
  compute: (left: number) => T,
): T =>
  useSyncExternalStore(runningUntil ? subscribeToTicks : subscribeToNothing, () =>
    compute(runningUntil ? Math.max(0, runningUntil - cloudTime()) : 0),
  );
