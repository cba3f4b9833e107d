import { idsKeptAside } from '#/communication/cloud/sync/settingsRecords';
import { getFirstAvailableNumber } from '#/core/numbers';

const ROUTINE_ID_RANGE = { first: 201, last: 299 };
const TIMER_ID_RANGE = { first: 1, last: 99 };

/** The slots that the devices keep for each kind. */
const ranges = { routines: ROUTINE_ID_RANGE, timers: TIMER_ID_RANGE };

/** The lowest id that no record has, those included that a newer app wrote and this one can't read. */
export function findFreeId(list: keyof typeof ranges, records: readonly { id: number }[]): number {
  const taken = [...records.map(({ id }) => id), ...idsKeptAside(list).map(Number)];
  return getFirstAvailableNumber(ranges[list].first, ranges[list].last, taken);
}
