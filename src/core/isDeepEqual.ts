import { ownEntry } from './ownEntry';

const isObject = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null;

/** As in JSON, undefined fields count as missing. */
export function isDeepEqual(one: unknown, other: unknown): boolean {
  if (one === other) return true;
  if (!isObject(one) || !isObject(other) || Array.isArray(one) !== Array.isArray(other)) return false;
  if (Array.isArray(one) && one.length !== other.length) return false;
  return (
    Object.keys(one).every((key) => isDeepEqual(one[key], ownEntry(other, key))) &&
    Object.keys(other).every((key) => other[key] === undefined || ownEntry(one, key) !== undefined)
  );
}
