import { keptLists } from '#/communication/cloud/document/homeLists';
import { joinEdit } from '#/core/joinEdit';
import type { Effect } from '#/devices/effects/effect';

/** An effect as an editor leaves it; a new one has no id yet. */
export type EditedEffect = Omit<Effect, 'id'> & { id?: number };

/**
 * What to save of an editor's work: beside what the user has changed since `opened`, the effect is as
 * other phones have made it. One that they have removed is saved whole.
 */
export function joinEffect(
  id: number,
  opened: EditedEffect,
  edited: EditedEffect,
  effects: readonly Effect[],
): Effect {
  const stored = effects.find((effect) => effect.id === id);
  const joined = stored ? joinEdit<EditedEffect>(opened, edited, stored, keptLists.effects) : edited;
  // Said in so many words, a sound that was taken away leaves the stored effect too.
  return { ...stored, sound: undefined, ...joined, id };
}
