import { isTime, type RecordTimes } from '#/core/changeTimes';
import { isRecord } from '#/core/isRecord';
import { keptNames, listNames, type Times } from '../document/homeLists';

const isText = (value: unknown): value is string => typeof value === 'string';

function readEach<T>(given: unknown, read: (value: unknown) => T | undefined): Record<string, T> | undefined {
  if (!isRecord(given)) return undefined;
  const entries = Object.entries(given).flatMap(([key, value]) => {
    const found = read(value);
    return found === undefined ? [] : [[key, found] as const];
  });
  return entries.length > 0 ? Object.fromEntries(entries) : undefined;
}

const only =
  <T>(isMeant: (value: unknown) => value is T) =>
  (value: unknown): T | undefined =>
    isMeant(value) ? value : undefined;

function readRecordTimes(given: unknown): RecordTimes | undefined {
  if (!isRecord(given)) return undefined;
  const found = {
    made: isTime(given.made) ? given.made : undefined,
    parts: readEach(given.parts, only(isTime)),
    marks: readEach(given.marks, only(isText)),
    removed: readEach(given.removed, only(isTime)),
  };
  return Object.fromEntries(Object.entries(found).filter(([, value]) => value !== undefined));
}

/** By list, as the cloud, another phone or this one has noted them; what is odd counts as none. */
export function readTimes(given: unknown): Times {
  const lists = isRecord(given) ? keptNames.filter((name) => isRecord(given[name])) : [];
  return Object.fromEntries(
    lists.map((name) => [name, readEach((given as Times)[name], readRecordTimes) ?? {}]),
  );
}

/** What this phone knows of its changes, as it was stored. */
export function readSettingsSync({ times, unsaved, untold, ...slice }: Record<string, unknown>) {
  const changes = isRecord(unsaved) ? unsaved : {};
  return {
    ...slice,
    times: readTimes(times),
    unsaved: Object.fromEntries(
      keptNames.flatMap((name) => {
        const list = readEach(changes[name], (parts) => readEach(parts, only(isTime)));
        return list ? [[name, list]] : [];
      }),
    ),
    untold: listNames.filter((name) => Array.isArray(untold) && untold.includes(name)),
  };
}
