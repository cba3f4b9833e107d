import { isRecord } from './isRecord';
import { sameData } from './sameData';

/** In what parts a record changes. */
export interface PartRules {
  /** The field that tells records apart, which never changes. */
  key?: string;
  /** Fields that only make sense together. Every other field stands for itself. */
  together?: readonly (readonly string[])[];
  /** Lists of which each user adds and takes out entries. */
  entries?: readonly string[];
  /** Whoever writes these last is right. */
  unguarded?: readonly string[];
}

/**
 * What two phones can change of one record without getting in each other's way, by name: each field,
 * fields that only make sense together, and each entry of some lists, such as a device in a room.
 */
export type Parts = Record<string, unknown>;

const entryKey = (entry: unknown): string => (isRecord(entry) ? String(entry.localDeviceId) : String(entry));

/** A field's name holds none. */
const SEPARATOR = '/';
const isEntry = (part: string): boolean => part.includes(SEPARATOR);

export const partOfEntry = (field: string, entry: unknown): string =>
  `${field}${SEPARATOR}${entryKey(entry)}`;

export function partsOf(
  { key, together = [], entries = [], unguarded = [] }: PartRules,
  record: object,
): Parts {
  const parts: Record<string, unknown> = {};
  for (const [field, value] of Object.entries(record)) {
    if (value === undefined || field === key || unguarded.includes(field)) continue;
    if (entries.includes(field)) {
      for (const entry of value as unknown[]) parts[partOfEntry(field, entry)] = entry;
      continue;
    }
    const part = together.find((fields) => fields.includes(field))?.join('+') ?? field;
    parts[part] = { ...(parts[part] as object | undefined), [field]: value };
  }
  return parts;
}

/** Entries are there or not; what else is said of a device follows its record. */
export const isSamePart = (part: string, one: unknown, other: unknown): boolean =>
  isEntry(part) ? (one === undefined) === (other === undefined) : sameData(one, other);

/** The record with one part as it is in another version; nothing takes the part out. */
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
 * A short text that stands for what a part held, the same on every phone. Some parts are secret, so it
 * tells nothing about them.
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
