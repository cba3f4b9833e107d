import { useMemo } from 'react';
import { useSelector } from 'react-redux';
import type { Effect } from '#/devices/effects/effect';
import { getEffects } from '#/devices/effects/effectsSlice';

export const ScenesMode = { RGB: 'rgb', CWWW: 'cwww' } as const;
export type ScenesMode = (typeof ScenesMode)[keyof typeof ScenesMode];

/** Returns all scenes, or only those that a white lamp can play. */
export function useScenes(mode?: ScenesMode): Effect[] {
  const effects = useSelector(getEffects);
  return useMemo(
    () => (mode === ScenesMode.CWWW ? effects.filter(({ cwww }) => cwww) : effects),
    [mode, effects],
  );
}

export function useScenesColor(sceneId: number | string | undefined): string | undefined {
  const effects = useSelector(getEffects);
  return sceneId ? effects.find(({ id }) => String(id) === String(sceneId))?.colors.at(-1) : undefined;
}
