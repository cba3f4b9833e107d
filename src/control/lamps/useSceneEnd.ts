import { useSelector } from 'react-redux';
import type { Effect } from '#/devices/effects/effect';
import { getEffects } from '#/devices/effects/effectsSlice';
import { ActiveSceneTraitId } from '#/devices/products/traitIds';
import { useDeviceGroupState } from '../groups/useDeviceGroupState';
import { useDeviceState } from '../useDeviceState';

const NO_SCENE = '0';

const isStored = (scene: unknown, effects: readonly Pick<Effect, 'id'>[]): boolean => {
  const sceneId = Number.parseInt(String(scene), 10);
  return effects.some(({ id }) => id === sceneId);
};

/**
 * Returns a function that ends the effect that a lamp is playing. It does nothing if the app doesn't have that effect.
 */
export function useSceneEnd(localDeviceId: string): () => void {
  const effects = useSelector(getEffects);
  const [scene, setScene] = useDeviceState<unknown>(localDeviceId, ActiveSceneTraitId, undefined);
  return () => {
    if (isStored(scene, effects)) void setScene(NO_SCENE);
  };
}

/**
 * Returns a function that ends the effect that all lamps in a group or room are playing. It does nothing if they are
 * playing different effects, or if the app doesn't have that effect.
 */
export function useGroupSceneEnd(entityId: string): () => void {
  const effects = useSelector(getEffects);
  const [scene, setScene] = useDeviceGroupState<unknown>(entityId, ActiveSceneTraitId);
  return () => {
    if (isStored(scene, effects)) setScene(NO_SCENE);
  };
}
