import { useSyncExternalStore } from 'react';
import { homeTime } from '#/core/homeTime';
import type { Timer } from '#/devices/schedules/timersSlice';

const TICK_MS = 100;

function everyTick(look: () => void): () => void {
  const ticking = setInterval(look, TICK_MS);
  return () => clearInterval(ticking);
}

const never = () => () => {};

/**
 * What `tell` makes of the milliseconds that a timer has left, none if it stands still. Draws anew only when that
 * changes. Goes by the clock alone: the cloud and the other phones may hear of the end much later.
 */
export const useTimeLeft = <T extends number | boolean>(
  { runningUntil }: Timer,
  tell: (left: number) => T,
): T =>
  useSyncExternalStore(runningUntil ? everyTick : never, () =>
    tell(runningUntil ? Math.max(0, runningUntil - homeTime()) : 0),
  );
