import { useRef } from 'react';
import { findFreeNumber } from '#/communication/cloud/sync/freeNumbers';
import { getDuplicatedLabelListLength } from '#/core/duplicateNames';
import type { Effect } from '#/devices/effects/effect';
import { isSameEffect } from './changeEffects';

/**
 * Gives new effects their number and name. A second try of the same form keeps the number of the first,
 * which may have reached the cloud although no answer came back.
 */
export function useNewEffect(kind: 'effects' | 'scenarios') {
  const tried = useRef<Effect>(undefined);
  return (edited: Omit<Effect, 'id'>, namesakes: readonly Effect[], effects: readonly Effect[]): Effect => {
    const first = tried.current;
    const holder = effects.find(({ id }) => id === first?.id);
    const isOurs = first && (!holder || isSameEffect(holder, first));
    const id = isOurs ? first.id : findFreeNumber(kind);
    const others = namesakes.filter((effect) => effect.id !== id);
    const hasNamesake = getDuplicatedLabelListLength(others, edited) > 0;
    tried.current = { ...edited, id, label: hasNamesake ? `${edited.label} copy` : edited.label };
    return tried.current;
  };
}
