/*
 * Works out the mode of one lamp from its reported colour mode, its active scene and the effects
 * in the Redux store. The hook subscribes to all three and passes them to a pure function, so
 * adding or deleting an effect can change the mode without a new report.
 */
import { useSelector } from 'react-redux';
import type { Effect } from '#/devices/effects/effect';
import { getEffects } from '#/devices/effects/effectsSlice';
import { LampColorMode } from '#/devices/lampColorMode';
import { ActiveSceneTraitId, ColorModeTraitId } from '#/devices/products/traitIds';
import { useDeviceStateSelector } from '../useDeviceState';

function getLampMode(
  colorMode: unknown,
  activeScene: unknown,
  effects: readonly Pick<Effect, 'id'>[],
): LampColorMode {
  if (colorMode === LampColorMode.CCT) return LampColorMode.CCT;
  // Any other value counts as RGB, even an unknown one. The scene isn't looked at here, so one
  // that is still reported has no influence.
  if (colorMode !== LampColorMode.CMD) return LampColorMode.RGB;
  // A missing scene becomes NaN, which equals no id, so the result is `CMD`.
  const sceneId = Number.parseInt(String(activeScene), 10);
  return effects.some(({ id }) => id === sceneId) ? LampColorMode.SCENE : LampColorMode.CMD;
}

export function useDeviceMode(localDeviceId: string | undefined): [LampColorMode] {
  const colorMode = useDeviceStateSelector<string>(localDeviceId, ColorModeTraitId, LampColorMode.CCT);
  const activeScene = useDeviceStateSelector(localDeviceId, ActiveSceneTraitId);
  return [getLampMode(colorMode, activeScene, useSelector(getEffects))];
}
