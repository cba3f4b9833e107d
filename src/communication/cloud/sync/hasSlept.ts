import { delay } from 'redux-saga/effects';

const BEAT_MS = 1_000;
/** What others do in so short a time, they still stand up for themselves (`joinRecords.ts`). */
const UNNOTICED_MS = 5_000;

let awakeAt = 0;
/** Nothing has a time between its last beat and this one. */
let wokenAt = 0;

/**
 * Whether the phone has been asleep just now, and has heard nothing: on waking, timers that were due go
 * off before anything tells that the channel is gone.
 */
export const hasSlept = (): boolean => awakeAt > 0 && Math.abs(Date.now() - awakeAt) > UNNOTICED_MS;

export const isAwakeSince = (time: number): boolean =>
  time >= (hasSlept() ? awakeAt + UNNOTICED_MS : wokenAt);

/** Keeps watch from now on, and tells of each sleep that is over. */
export function* watchSleep(tell: () => void): Generator {
  for (;;) {
    awakeAt = Date.now();
    yield delay(BEAT_MS);
    if (!hasSlept()) continue;
    wokenAt = awakeAt + UNNOTICED_MS;
    tell();
  }
}
