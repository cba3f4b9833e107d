import { isDeepEqual } from './isDeepEqual';
import { isRecord } from './isRecord';

/** How a record is split into `Parts`. */
export interface PartRules {
  /** The field that identifies the record, and never changes. */
  key?: string;
  /** Groups of fields that only make sense together, so each group is merged as a whole. */
  together?: readonly (readonly string[])[];
  /** Lists in which each entry is a part of its own, since users add and remove single entries. */
  entries?: readonly string[];
  /** Fields that are not merged: the last write wins. */
  lastWriteWins?: readonly string[];
}

/**
 * The parts of a record that two phones can change without a conflict, by name. These are single fields, groups of
 * fields that only make sense together, and the entries of some lists, such as the devices in a room.
 */
export type Parts = Record<string, unknown>;

const entryKey = (entry: unknown): string => (isRecord(entry) ? String(entry.localDeviceId) : String(entry));

/** A character that never occurs in the name of a field. */
const SEPARATOR = '/';
const isEntry = (part: string): boolean => part.includes(SEPARATOR);

export const partOfEntry = (field: string, entry: unknown): string =>
  `${field}${SEPARATOR}${entryKey(entry)}`;

export function partsOf(
  { key, together = [], entries = [], lastWriteWins = [] }: PartRules,
  record: object,
): Parts {
  const parts: Record<string, unknown> = {};
  for (const [field, value] of Object.entries(record)) {
    if (value === undefined || field === key || lastWriteWins.includes(field)) continue;
    if (entries.includes(field)) {
      for (const entry of value as unknown[]) parts[partOfEntry(field, entry)] = entry;
      continue;
    }
    const part = together.find((fields) => fields.includes(field))?.join('+') ?? field;
    parts[part] = { ...(parts[part] as object | undefined), [field]: value };
  }
  return parts;
}

/**
 * Whether two versions of a part are the same. For list entries, only their presence counts, since their other data
 * comes from the device's own record.
 */
export const isSamePart = (part: string, one: unknown, other: unknown): boolean =>
  isEntry(part) ? (one === undefined) === (other === undefined) : isDeepEqual(one, other);

/** Returns the record with another version of one part. An undefined value removes the part. */
export function withPart<R extends object>(record: R, part: string, value: unknown): R {
  const rest = { ...record } as Record<string, unknown>;
  if (isEntry(part)) {
    const [field] = part.split(SEPARATOR) as [string];
    const others = ((rest[field] ?? []) as unknown[]).filter((entry) => partOfEntry(field, entry) !== part);
    rest[field] = value === undefined ? others : [...others, value];
    return rest as R;
  }
  for (const field of part.split('+')) delete rest[field];
  return { ...rest, ...(value as object | undefined) } as R;
}

const sorted = (_name: string, value: unknown): unknown =>
  isRecord(value) ? Object.fromEntries(Object.entries(value).sort(([a], [b]) => (a < b ? -1 : 1))) : value;

/**
 * Returns a hash of a part's value, which is the same on every phone. It has only 32 bits, because some values are
 * secret, and a longer hash could reveal them.
 */
export function markOf(part: string, value: unknown): string {
  if (value === undefined) return '';
  if (isEntry(part)) return 'entry';
  const text = JSON.stringify(value, sorted);
  let hash = 0;
  for (let index = 0; index < text.length; index++)
    hash = Math.imul(hash ^ text.charCodeAt(index), 0x9e3779b1);
  return (hash >>> 0).toString(36);
}
