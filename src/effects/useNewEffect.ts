import { useRef } from 'react';
import { findFreeNumber } from '#/communication/cloud/sync/freeNumbers';
import { getDuplicatedLabelListLength } from '#/core/duplicateNames';
import type { Effect } from '#/devices/effects/effect';
import { isSameEffect } from './changeEffects';

/**
 * Returns a function that gives new effects an id and a name. If saving fails and is repeated, the effect keeps its id,
 * because the first request may have reached the cloud although no response came back.
 */
export function useNewEffect(kind: 'effects' | 'scenarios') {
  const lastAttempt = useRef<Effect>(undefined);
  return (
    edited: Omit<Effect, 'id'>,
    possibleDuplicates: readonly Effect[],
    effects: readonly Effect[],
  ): Effect => {
    const previous = lastAttempt.current;
    const existing = effects.find(({ id }) => id === previous?.id);
    const canReuseId = previous && (!existing || isSameEffect(existing, previous));
    const id = canReuseId ? previous.id : findFreeNumber(kind);
    const others = possibleDuplicates.filter((effect) => effect.id !== id);
    const isNameTaken = getDuplicatedLabelListLength(others, edited) > 0;
    lastAttempt.current = { ...edited, id, label: isNameTaken ? `${edited.label} copy` : edited.label };
    return lastAttempt.current;
  };
}
