import { isTime, type RecordTimes } from '#/core/changeTimes';
import { isRecord } from '#/core/isRecord';
import { mapEntries, unlessEmpty } from '#/core/mapEntries';
import { listNames, type Times } from '../document/homeLists';

const readEach = <T>(
  given: unknown,
  read: (value: unknown) => T | undefined,
): Record<string, T> | undefined => (isRecord(given) ? unlessEmpty(mapEntries(given, read)) : undefined);

const readTime = (value: unknown): number | undefined => (isTime(value) ? value : undefined);
const readText = (value: unknown): string | undefined => (typeof value === 'string' ? value : undefined);

function readRecordTimes(given: unknown): RecordTimes | undefined {
  if (!isRecord(given)) return undefined;
  const found = {
    made: readTime(given.made),
    parts: readEach(given.parts, readTime),
    marks: readEach(given.marks, readText),
    removed: readEach(given.removed, readTime),
  };
  return mapEntries<unknown, unknown>(found, (value) => value);
}

/** By list, as the cloud, another phone or this one has noted them; what is odd counts as none. */
export const readTimes = (given: unknown): Times =>
  mapEntries(isRecord(given) ? given : {}, (list) =>
    isRecord(list) ? mapEntries(list, readRecordTimes) : undefined,
  );

/** What this phone knows of its changes, as it was stored. */
export const readSettingsSync = ({ times, unsaved, untold, ...slice }: Record<string, unknown>) => ({
  ...slice,
  times: readTimes(times),
  unsaved: readEach(unsaved, (list) => readEach(list, (parts) => readEach(parts, readTime))) ?? {},
  untold: listNames.filter((name) => Array.isArray(untold) && untold.includes(name)),
});
