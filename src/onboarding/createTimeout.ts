import { hasSleptSince } from '#/core/time';

/**
 * Returns a function that checks whether the time is up. Call it every second, so that it notices when the phone has
 * slept. The time then starts again, because the phone has to reconnect to its network before anything can answer.
 */
export function createTimeout(milliseconds: number, onWake = () => {}): () => boolean {
  let checkedAt = Date.now();
  let startedAt = checkedAt;
  return () => {
    const hasSlept = hasSleptSince(checkedAt);
    checkedAt = Date.now();
    if (hasSlept) {
      startedAt = checkedAt;
      onWake();
    }
    return checkedAt - startedAt >= milliseconds;
  };
}
