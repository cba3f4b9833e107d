import { ownEntry } from './ownEntry';

const isObject = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null;

/** Whether two values mean the same as JSON, where a field that is undefined does not exist. */
export function sameData(one: unknown, other: unknown): boolean {
  if (one === other) return true;
  if (!isObject(one) || !isObject(other) || Array.isArray(one) !== Array.isArray(other)) return false;
  if (Array.isArray(one) && one.length !== other.length) return false;
  return (
    Object.keys(one).every((key) => sameData(one[key], ownEntry(other, key))) &&
    Object.keys(other).every((key) => other[key] === undefined || ownEntry(one, key) !== undefined)
  );
}
