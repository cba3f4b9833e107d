import { z } from 'zod';
import { isRecord } from '#/core/isRecord';
import { sameData } from '#/core/sameData';
import { createRecordReader, fields, flag, needed, number, optional, text } from '../recordReader';
import type { Effect } from './effect';

/** A cloud that keeps a column for it says 0 of an effect without one. */
const length = number.transform((given) => given || undefined);

const readEffect = createRecordReader<Effect>({
  id: needed(number),
  label: needed(text),
  colors: needed(z.array(z.string())),
  commands: needed(z.string()),
  rgb_cwww: optional(flag),
  cwww: optional(flag),
  rgb: optional(flag),
  air_purifier: optional(flag),
  duration: optional(length),
  icon: optional(text),
  sound: optional(fields),
  running_until: optional(number),
});

/**
 * The effects as the store keeps them and the cloud gets them back. What can be put right is; values and
 * whole records that only other apps can use stay as they came.
 */
export const keepEffects = (given: readonly unknown[]): Effect[] =>
  given.filter(isRecord).map((entry) => {
    const found = readEffect(entry);
    if (!found) return entry as object as Effect;
    const odd = Object.entries(found.oddValues).map(([name, value]) => [name, value.given]);
    return { ...found.record, ...Object.fromEntries(odd) };
  });

const usable = new WeakMap<Effect, Effect | null>();

/** What this app can use of a kept effect, the same object each time; nothing if it can't draw or play it. */
export function getUsable(kept: Effect): Effect | null {
  const known = usable.get(kept);
  if (known !== undefined) return known;
  const record = readEffect(kept)?.record ?? null;
  const found = record && sameData(record, kept) ? kept : record;
  usable.set(kept, found);
  return found;
}
