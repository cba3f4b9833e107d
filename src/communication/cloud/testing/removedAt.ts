import type { RecordTimes } from '#/core/changeTimes';

/** The change times of a record that was removed at this time. The record's own creation time isn't known, so it is 0. */
export const removedAt = (time: number): RecordTimes => ({ removed: { 0: time } });
