import { hasSleptSince } from '#/core/time';

/**
 * Says whether a time is over; to be asked every second. A phone that has slept must find its network
 * first, and others through it: from then on the time runs anew.
 */
export function createPatience(milliseconds: number, onWake = () => {}): () => boolean {
  let askedAt = Date.now();
  let startedAt = askedAt;
  return () => {
    const hasSlept = hasSleptSince(askedAt);
    askedAt = Date.now();
    if (hasSlept) {
      startedAt = askedAt;
      onWake();
    }
    return askedAt - startedAt >= milliseconds;
  };
}
