import { isTime, type RecordTimes } from '#/core/changeTimes';
import { isRecord } from '#/core/isRecord';
import { mapEntries, unlessEmpty } from '#/core/mapEntries';
import { listNames, type Times } from '../document/homeLists';

const readEach = <T>(
  given: unknown,
  read: (value: unknown) => T | undefined,
): Record<string, T> | undefined => (isRecord(given) ? unlessEmpty(mapEntries(given, read)) : undefined);

type ReadTime = (value: unknown) => number | undefined;
const readTime: ReadTime = (value) => (isTime(value) ? value : undefined);
/** This phone may have gone on from the last time that anybody believes. */
const readOwnTime: ReadTime = (value) => (typeof value === 'number' ? value : undefined);
const readText = (value: unknown): string | undefined => (typeof value === 'string' ? value : undefined);

function readRecordTimes(given: unknown, readTime: ReadTime): RecordTimes | undefined {
  if (!isRecord(given)) return undefined;
  const found = {
    made: readTime(given.made),
    parts: readEach(given.parts, readTime),
    marks: readEach(given.marks, readText),
    removed: readEach(given.removed, readTime),
  };
  return mapEntries<unknown, unknown>(found, (value) => value);
}

/** By list, as the cloud or another phone has noted them, or this one; what is odd counts as none. */
export const readTimes = (given: unknown, read = readTime): Times =>
  mapEntries(isRecord(given) ? given : {}, (list) =>
    isRecord(list) ? mapEntries(list, (times) => readRecordTimes(times, read)) : undefined,
  );

/** What this phone knows of its changes, as it was stored. */
export const readSettingsSync = ({ times, unsaved, told, unnamed, ...slice }: Record<string, unknown>) => ({
  ...slice,
  times: readTimes(times, readOwnTime),
  unsaved: readEach(unsaved, (list) => readEach(list, (parts) => readEach(parts, readOwnTime))) ?? {},
  told: readEach(told, (slot) => readEach(slot, readOwnTime)) ?? {},
  unnamed: listNames.filter((name) => Array.isArray(unnamed) && unnamed.includes(name)),
});
