import { isSamePart, type PartRules, partsOf, withPart } from './recordParts';
import { sameData } from './sameData';

/**
 * A record as it is stored by now, with what a user has changed since he opened it. Whatever he left
 * alone stays as others have made it meanwhile.
 */
export function joinEdit<R extends object>(opened: R, edited: R, stored: R, rules: PartRules = {}): R {
  if (sameData(opened, stored)) return edited;
  const [before, after] = [partsOf(rules, opened), partsOf(rules, edited)];
  let joined = stored;
  for (const part of Object.keys({ ...before, ...after }))
    if (!isSamePart(part, before[part], after[part])) joined = withPart(joined, part, after[part]);
  return joined;
}

/**
 * What becomes of a record that was saved elsewhere before the store learns of it: what its user changed
 * from `before` to `saved` is laid over what others have made of it meanwhile. A removal beats a change.
 * The store may have been told of it already: `base` is the record as if it had not.
 */
export function joinSaved<R extends object>(
  before: R | undefined,
  saved: R | undefined,
  stored: R | undefined,
  rules?: PartRules,
): { base: R | undefined; result: R | undefined } {
  if (!before) return { base: undefined, result: saved };
  if (!saved) return { base: stored ?? before, result: undefined };
  if (!stored) return { base: undefined, result: undefined };
  return { base: joinEdit(saved, before, stored, rules), result: joinEdit(before, saved, stored, rules) };
}
