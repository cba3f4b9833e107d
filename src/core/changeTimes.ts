import { ownEntry } from './ownEntry';

/*
 * Each change carries the time at which it was made, and the later one holds. That is the home's (`homeTime.ts`), but
 * always later than any time that the phone has seen: whoever knows what he changes is right, though times may be off by
 * a second. Behind the milliseconds stands a fraction that each phone has drawn for itself. It keeps two times from being
 * equal, and tells whose they are.
 */

/** When one record was changed. */
export interface RecordTimes {
  /** By when it was made a record is told apart from others that have had its id. */
  made?: number;
  /** The latest change of each part that was changed since. */
  parts?: Record<string, number>;
  /** What those parts hold since then, of a record that travels without its times (`markOf`). */
  marks?: Record<string, string>;
  /** When former records of that id were removed, by when they were made. */
  removed?: Record<string, number>;
}

/** By id. */
export type ListTimes = Record<string, RecordTimes>;

const SHARES = 2048;

/** So fine that a time with it is exact for longer than anybody reads it. */
export const drawFraction = (): number => Math.ceil((SHARES - 1) * Math.random()) / SHARES;

/** Nobody is right about that: all would have to go on from there. */
const TOO_LATE = Date.UTC(2099, 0);

export const isTime = (value: unknown): value is number =>
  typeof value === 'number' && value > 0 && value < TOO_LATE;

/** After all that were seen, and after what apps may conclude from those. */
export const nextTime = (latest: number, fraction: number, now: number): number =>
  Math.max(isTime(now) ? Math.floor(now) : 0, Math.floor(latest) + 2) + fraction;

/** Whether it is a time of the phone with that fraction. */
export const isTimeOf = (fraction: number, time = 0): boolean => time % 1 === fraction;

/** When the part was changed last; what is from before there were times is older than everything. */
export const timeOf = ({ made = 0, parts = {} }: RecordTimes, part: string): number =>
  ownEntry(parts, part) ?? made;

/** Of however many; 0 if there are none. */
export const latestIn = (times: readonly number[]): number =>
  times.reduce((latest, time) => Math.max(latest, time), 0);

export const latestOf = ({ made = 0, parts = {}, removed = {} }: RecordTimes): number =>
  latestIn([made, ...Object.values(parts), ...Object.values(removed)]);

/** What may be left of a time where numbers are kept with fewer digits, or without fractions. */
const shortened = (time: number): number[] => [
  Math.floor(time),
  ...[13, 14, 15].map((digits) => Number(time.toPrecision(digits))),
];

const areSame = (one: number, other: number): boolean =>
  one === other || shortened(one).includes(other) || shortened(other).includes(one);

/** Whether it was removed. One of which nobody knows when it was made may be any of those. */
export const isGone = ({ made }: RecordTimes, removed: RecordTimes['removed'] = {}): boolean =>
  Object.keys(removed).some((time) => made === undefined || areSame(made, Number(time)));

/** Whether they tell of two records that have got the same id. */
export const areOthers = (one: RecordTimes, other: RecordTimes): boolean =>
  one.made !== undefined && other.made !== undefined && !areSame(one.made, other.made);

function laterOfEach(
  one: Record<string, number> = {},
  other: Record<string, number> = {},
): Record<string, number> {
  const later = Object.entries(other).filter(([key, time]) => time > (ownEntry(one, key) ?? 0));
  return later.length === 0 ? one : { ...one, ...Object.fromEntries(later) };
}

/** All that both know. Of two records with one id, the one of the first holds. */
export function joinTimes(one: RecordTimes, other: RecordTimes): RecordTimes {
  const removed = laterOfEach(one.removed, other.removed);
  const former = Object.keys(removed).length > 0 && { removed };
  if (isGone(one, removed) || isGone(other, removed) || areOthers(one, other)) {
    const held = [one, other].find((times) => !isGone(times, removed));
    return { ...held, ...former };
  }
  const parts = laterOfEach(one.parts, other.parts);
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
