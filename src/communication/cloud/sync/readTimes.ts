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
/** Reads a time that this phone has stored. It can be later than `isTime` allows for times from other phones. */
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

/** Reads the change times of all lists, from the cloud, another phone or the storage. Invalid values are ignored. */
export const readTimes = (given: unknown, read = readTime): Times =>
  mapEntries(isRecord(given) ? given : {}, (list) =>
    isRecord(list) ? mapEntries(list, (times) => readRecordTimes(times, read)) : undefined,
  );

/** Reads what this phone has stored about its changes. */
export const readSettingsSync = ({ times, unsaved, told, unnamed, ...slice }: Record<string, unknown>) => ({
  ...slice,
  times: readTimes(times, readOwnTime),
  unsaved: readEach(unsaved, (list) => readEach(list, (parts) => readEach(parts, readOwnTime))) ?? {},
  told: readEach(told, (slot) => readEach(slot, readOwnTime)) ?? {},
  unnamed: listNames.filter((name) => Array.isArray(unnamed) && unnamed.includes(name)),
});
