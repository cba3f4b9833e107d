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
