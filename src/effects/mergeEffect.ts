import { syncedLists } from '#/communication/cloud/document/homeLists';
import { mergeEdit } from '#/core/mergeEdit';
import type { Effect } from '#/devices/effects/effect';

/** A new effect has no id yet. */
export type EditedEffect = Omit<Effect, 'id'> & { id?: number };

/**
 * Keeps the user's changes, which are the differences between `opened` and `edited`. All other fields stay as stored,
 * because another phone may have changed them. If another phone has removed the effect, returns the edited one.
 */
export function mergeEffect(
  id: number,
  opened: EditedEffect,
  edited: EditedEffect,
  effects: readonly Effect[],
): Effect {
  const stored = effects.find((effect) => effect.id === id);
  const merged = stored ? mergeEdit<EditedEffect>(opened, edited, stored, syncedLists.effects) : edited;
  // Without this `undefined`, a sound that the user has removed would stay in the stored effect.
  return { ...stored, sound: undefined, ...merged, id };
}
