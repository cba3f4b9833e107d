import { isDeepEqual } from './isDeepEqual';
import { isSamePart, type PartRules, partsOf, withPart } from './recordParts';

/**
 * Merges a user's edit into the record as it is stored now. Parts that the user hasn't changed keep the changes that
 * others have made in the meantime.
 */
export function mergeEdit<R extends object>(opened: R, edited: R, stored: R, rules: PartRules = {}): R {
  if (isDeepEqual(opened, stored)) return edited;
  const [before, after] = [partsOf(rules, opened), partsOf(rules, edited)];
  let merged = stored;
  for (const part of Object.keys({ ...before, ...after }))
    if (!isSamePart(part, before[part], after[part])) merged = withPart(merged, part, after[part]);
  return merged;
}

/**
 * Merges a change that the cloud has just saved into the stored record, which may have changed in the meantime. The
 * change is the difference between `before` and `saved`. Returns the stored record with this change as `result`, and
 * without it as `base`. A removal wins over any other change.
 */
export function mergeSaved<R extends object>(
  before: R | undefined,
  saved: R | undefined,
  stored: R | undefined,
  rules?: PartRules,
): { base: R | undefined; result: R | undefined } {
  if (!before) return { base: undefined, result: saved };
  if (!saved) return { base: stored ?? before, result: undefined };
  if (!stored) return { base: undefined, result: undefined };
  return { base: mergeEdit(saved, before, stored, rules), result: mergeEdit(before, saved, stored, rules) };
}
