export const MS_IN_A_MINUTE = 60_000;
const MS_IN_A_DAY = 86_400_000;

export const sleep = (milliseconds: number): Promise<void> =>
  new Promise((resolve) => setTimeout(resolve, milliseconds));

/**
 * Milliseconds since something that this phone has noted. Its clock may have been set back meanwhile: then the
 * time lies ahead, and must not count as new until the clock is there again.
 */
export const ageOf = (time: number, now = Date.now()): number => Math.abs(now - time);

/** Longer than a busy phone keeps waiting what runs every second. */
export const SLEEP_MS = 5_000;

/** To be asked by what runs every second, with the time when it last did: whether the phone has slept since. */
export const hasSleptSince = (time: number): boolean => ageOf(time) > SLEEP_MS;

/** Between attempts to reach a server that does not answer, in milliseconds. */
export const FIRST_PAUSE = 1_000;
export const LONGEST_PAUSE = 60_000;
export const getNextPause = (pause: number): number => Math.min(2 * pause || FIRST_PAUSE, LONGEST_PAUSE);

export const convertMinuteToHours = (minutes: number): { hours: number; minutes: number } => ({
  hours: Math.trunc(minutes / 60),
  minutes: Math.floor(minutes % 60),
});

/** Whole days until a date; 0 when it has passed, is missing or cannot be read. */
export function getDaysRemaining(date: Date | string | number | null | undefined): number {
  if (!date) return 0;
  return Math.max(0, Math.round((new Date(date).getTime() - Date.now()) / MS_IN_A_DAY) || 0);
}

/** Weekday numbers of routines, Monday first. */
export const DAYS_OF_WEEK = [1, 2, 3, 4, 5, 6, 7] as const;
