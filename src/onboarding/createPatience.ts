/** Whoever asks every second and hears nothing of itself for so long was asleep with its phone. */
const SLEEP_MS = 5_000;

/**
 * Says whether a time is over; to be asked every second. A phone that has slept must find its network
 * first, and others through it: from then on the time runs anew.
 */
export function createPatience(milliseconds: number, onWake = () => {}): () => boolean {
  let askedAt = Date.now();
  let startedAt = askedAt;
  return () => {
    const now = Date.now();
    // Or the clock was set, which looks alike and is no age either.
    if (now < askedAt || now - askedAt > SLEEP_MS) {
      startedAt = now;
      onWake();
    }
    askedAt = now;
    return now - startedAt >= milliseconds;
  };
}
