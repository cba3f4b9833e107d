import { delay } from 'redux-saga/effects';
import { hasSleptSince, SLEEP_MS } from '#/core/time';

const BEAT_MS = 1_000;

let awakeAt = 0;
/** Nothing has a time between the last beat before a sleep and this one. */
let wokenAt = 0;

/**
 * Whether the phone has been asleep just now, and has heard nothing: on waking, timers that were due go
 * off before anything tells that the channel is gone. What others do in a shorter time, they still stand
 * up for themselves (`joinRecords.ts`).
 */
export const hasSlept = (): boolean => awakeAt > 0 && hasSleptSince(awakeAt);

export const isAwakeSince = (time: number): boolean => time >= (hasSlept() ? awakeAt + SLEEP_MS : wokenAt);

/** Keeps watch from now on, and tells of each sleep that is over. */
export function* watchSleep(tell: () => void): Generator {
  for (;;) {
    awakeAt = Date.now();
    yield delay(BEAT_MS);
    if (!hasSlept()) continue;
    // A clock that was set back would not get there for hours.
    wokenAt = Math.min(awakeAt + SLEEP_MS, Date.now());
    tell();
  }
}
