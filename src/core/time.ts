export const MS_IN_A_MINUTE = 60_000;
const MS_IN_A_DAY = 86_400_000;

export const sleep = (milliseconds: number): Promise<void> =>
  new Promise((resolve) => setTimeout(resolve, milliseconds));

/**
 * Returns the milliseconds between `time` and `now`, which must come from the same clock. Never negative: if the clock
 * was set back, a negative age would count as recent until the clock has caught up.
 */
export const ageOf = (time: number, now = Date.now()): number => Math.abs(now - time);

/** If a task that runs every second has paused for longer than this, the phone was asleep, and not just busy. */
export const SLEEP_MS = 5_000;

/** Whether the phone was asleep at some time after `time`, which is the last run of a task that runs every second. */
export const hasSleptSince = (time: number): boolean => ageOf(time) > SLEEP_MS;

/** The first and the longest pause between attempts to reach a server that doesn't respond, in milliseconds. */
export const FIRST_RETRY_DELAY = 1_000;
export const MAX_RETRY_DELAY = 60_000;
export const getNextRetryDelay = (pause: number): number =>
  Math.min(2 * pause || FIRST_RETRY_DELAY, MAX_RETRY_DELAY);

export const convertMinuteToHours = (minutes: number): { hours: number; minutes: number } => ({
  hours: Math.trunc(minutes / 60),
  minutes: Math.floor(minutes % 60),
});

/** Returns the days until a date, rounded, or 0 if it has passed, is missing or can't be read. */
export function getDaysRemaining(date: Date | string | number | null | undefined): number {
  if (!date) return 0;
  return Math.max(0, Math.round((new Date(date).getTime() - Date.now()) / MS_IN_A_DAY) || 0);
}

/** Weekday numbers of routines, Monday first. */
export const DAYS_OF_WEEK = [1, 2, 3, 4, 5, 6, 7] as const;
