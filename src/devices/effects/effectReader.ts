import { z } from 'zod';
import { isDeepEqual } from '#/core/isDeepEqual';
import { isRecord } from '#/core/isRecord';
import { createRecordReader, fields, flag, number, optional, required, text } from '../recordReader';
import type { Effect } from './effect';

/** The cloud can return 0 for effects without a duration. */
const durationSchema = number.transform((given) => given || undefined);

const readEffect = createRecordReader<Effect>({
  id: required(number),
  label: required(text),
  colors: required(z.array(z.string())),
  commands: required(z.string()),
  rgb_cwww: optional(flag),
  cwww: optional(flag),
  rgb: optional(flag),
  air_purifier: optional(flag),
  duration: optional(durationSchema),
  icon: optional(text),
  sound: optional(fields),
  running_until: optional(number),
});

/**
 * Prepares effects from the cloud for the store. Repairs values if possible. Values and records that only other apps
 * can use stay unchanged, because the effects are also sent back to the cloud.
 */
export const repairEffects = (given: readonly unknown[]): Effect[] =>
  given.filter(isRecord).map((entry) => {
    const found = readEffect(entry);
    if (!found) return entry as object as Effect;
    const odd = Object.entries(found.oddValues).map(([name, value]) => [name, value.given]);
    return { ...found.record, ...Object.fromEntries(odd) };
  });

const readableEffects = new WeakMap<Effect, Effect | null>();

/**
 * Returns a stored effect without the values that this app can't use, or null if the app can't show or play the effect.
 * Always returns the same object for the same effect, so that components don't render again.
 */
export function getReadableEffect(kept: Effect): Effect | null {
  const known = readableEffects.get(kept);
  if (known !== undefined) return known;
  const record = readEffect(kept)?.record ?? null;
  const found = record && isDeepEqual(record, kept) ? kept : record;
  readableEffects.set(kept, found);
  return found;
}
