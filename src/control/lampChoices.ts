import { useMemo } from 'react';
import { useSelector } from 'react-redux';
import { getConfigColors, getConfigTemperatures } from '#/core/appSlice';
import type { Effect } from '#/devices/effects/effect';
import { getEffects } from '#/devices/effects/effectsSlice';
import { LampColorMode } from '#/devices/lampColorMode';
import { ActiveSceneTraitId, ColorModeTraitId } from '#/devices/products/traitIds';
import { useDeviceStateSelector } from './useDeviceState';

export const ScenesMode = { RGB: 'rgb', CWWW: 'cwww' } as const;
export type ScenesMode = (typeof ScenesMode)[keyof typeof ScenesMode];

/** How to show a lamp that reports this mode and this running scene. */
export function getLampMode(
  colorMode: unknown,
  activeScene: unknown,
  effects: readonly Pick<Effect, 'id'>[],
): LampColorMode {
  if (colorMode === LampColorMode.CCT) return LampColorMode.CCT;
  if (colorMode !== LampColorMode.CMD) return LampColorMode.RGB;
  const sceneId = Number.parseInt(String(activeScene), 10);
  return effects.some(({ id }) => id === sceneId) ? LampColorMode.SCENE : LampColorMode.CMD;
}

export function useDeviceMode(localDeviceId: string | undefined): [LampColorMode] {
  const colorMode = useDeviceStateSelector<string>(localDeviceId, ColorModeTraitId, LampColorMode.CCT);
  const activeScene = useDeviceStateSelector(localDeviceId, ActiveSceneTraitId);
  return [getLampMode(colorMode, activeScene, useSelector(getEffects))];
}

/** The scenes a white lamp can play, or all. */
export function useScenes(mode?: ScenesMode): Effect[] {
  const effects = useSelector(getEffects);
  return useMemo(
    () => (mode === ScenesMode.CWWW ? effects.filter(({ cwww }) => cwww) : effects),
    [mode, effects],
  );
}

/** The colour that stands for a scene. */
export function useScenesColor(sceneId: number | string | undefined): string | undefined {
  const effects = useSelector(getEffects);
  return sceneId ? effects.find(({ id }) => String(id) === String(sceneId))?.colors.at(-1) : undefined;
}

export function useConfigColorsAndTemperatures() {
  const colors = useSelector(getConfigColors);
  const temperatures = useSelector(getConfigTemperatures);
  return useMemo(() => ({ colors, temperatures }), [colors, temperatures]);
}
