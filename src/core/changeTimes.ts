import { ownEntry } from './ownEntry';

/*
 * Each change has a timestamp, and the later change wins. Timestamps use the cloud's clock (`cloudTime.ts`), but are
 * always later than any timestamp that the phone has seen: if a user sees a value and changes it, this change must win,
 * even if the clocks are off by a second. Each phone adds a random fraction of its own to the milliseconds. Two phones
 * rarely have the same one, so the fraction shows which phone a timestamp is from, and equal timestamps are very
 * unlikely.
 */

export interface RecordTimes {
  /** When the record was created. This distinguishes it from other records that have had the same id. */
  made?: number;
  /** When each part was last changed. Parts without a time haven't changed since the record was created. */
  parts?: Record<string, number>;
  /**
   * Hashes (`markOf`) of the values that the times in `parts` belong to. Only for lists that are saved separately from
   * their times: if a part's value has another hash, the time belongs to another version of the part.
   */
  marks?: Record<string, string>;
  /** The removed records that had this id. Maps the time when each was created to the time when it was removed. */
  removed?: Record<string, number>;
}

/** The change times of all records in a list, by record id. */
export type ListTimes = Record<string, RecordTimes>;

const FRACTIONS = 2048;

/**
 * Returns a random fraction of a millisecond. It is a multiple of 1/2048, so that a time with this fraction can be
 * stored as a number without rounding until the year 2109.
 */
export const getRandomFraction = (): number => Math.ceil((FRACTIONS - 1) * Math.random()) / FRACTIONS;

/**
 * Later times are ignored. Each change gets a later time than all changes before it, so a single time in the far future
 * would make the times of all further changes wrong.
 */
const MAX_TIME = Date.UTC(2099, 0);

export const isTime = (value: unknown): value is number =>
  typeof value === 'number' && value > 0 && value < MAX_TIME;

/**
 * Returns the timestamp for a new change, more than 1 ms after `latest`. Automatic changes by the app are only 1 ms
 * later than the change before, so that a user's change at the same time wins.
 */
export const nextTime = (latest: number, fraction: number, now: number): number =>
  Math.max(isTime(now) ? Math.floor(now) : 0, Math.floor(latest) + 2) + fraction;

/** Whether a timestamp is from the phone that has this random fraction. */
export const isTimeOf = (fraction: number, time = 0): boolean => time % 1 === fraction;

/** Returns when a part was last changed. A record without any times counts as older than all others. */
export const timeOf = ({ made = 0, parts = {} }: RecordTimes, part: string): number =>
  ownEntry(parts, part) ?? made;

/** Returns the latest time, or 0 if there are none. Unlike `Math.max(...times)`, it works with any number of them. */
export const latestIn = (times: readonly number[]): number =>
  times.reduce((latest, time) => Math.max(latest, time), 0);

export const latestOf = ({ made = 0, parts = {}, removed = {} }: RecordTimes): number =>
  latestIn([made, ...Object.values(parts), ...Object.values(removed)]);

/** Returns the values to which a time may have been rounded when it was stored with fewer digits. */
const shortened = (time: number): number[] => [
  Math.floor(time),
  ...[13, 14, 15].map((digits) => Number(time.toPrecision(digits))),
];

const isSameTime = (one: number, other: number): boolean =>
  one === other || shortened(one).includes(other) || shortened(other).includes(one);

/** Whether a record was removed. If its creation time is unknown, any removal of a record with the same id counts. */
export const wasRemoved = ({ made }: RecordTimes, removed: RecordTimes['removed'] = {}): boolean =>
  Object.keys(removed).some((time) => made === undefined || isSameTime(made, Number(time)));

/** Whether these are the times of two different records that have the same id. */
export const areDifferentRecords = (one: RecordTimes, other: RecordTimes): boolean =>
  one.made !== undefined && other.made !== undefined && !isSameTime(one.made, other.made);

function mergeLatest(
  one: Record<string, number> = {},
  other: Record<string, number> = {},
): Record<string, number> {
  const later = Object.entries(other).filter(([key, time]) => time > (ownEntry(one, key) ?? 0));
  return later.length === 0 ? one : { ...one, ...Object.fromEntries(later) };
}

/**
 * Merges two sets of change times for the same id. An id can be used again after a removal, so the sets may belong to
 * different records. In this case, the result is `one`, unless its record was removed.
 */
export function mergeTimes(one: RecordTimes, other: RecordTimes): RecordTimes {
  const removed = mergeLatest(one.removed, other.removed);
  const former = Object.keys(removed).length > 0 && { removed };
  if (wasRemoved(one, removed) || wasRemoved(other, removed) || areDifferentRecords(one, other)) {
    const held = [one, other].find((times) => !wasRemoved(times, removed));
    return { ...held, ...former };
  }
  const parts = mergeLatest(one.parts, other.parts);
  const marks = Object.keys(parts).flatMap((part) => {
    const { marks = {} } = timeOf(other, part) > timeOf(one, part) ? other : one;
    const mark = ownEntry(marks, part);
    return mark === undefined ? [] : [[part, mark]];
  });
  const made = one.made ?? other.made;
  return {
    ...(made !== undefined && { made }),
    ...(Object.keys(parts).length > 0 && { parts }),
    ...(marks.length > 0 && { marks: Object.fromEntries(marks) }),
    ...former,
  };
}
