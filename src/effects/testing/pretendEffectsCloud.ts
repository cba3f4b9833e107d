import type { Mock } from 'vitest';
import type { Effect } from '#/devices/effects/effect';
import { scenes } from '#/devices/effects/effectsSlice';
import { lampScenes } from '#/devices/effects/lampScenes';

/** The id of the first effect that a user creates. */
export const FIRST_FREE_ID = Math.max(...lampScenes.map(({ id }) => id)) + 1;

/** Lets mocked requests read and change a list of effects, as the cloud does. The list starts with the built-in scenes. */
export function pretendEffectsCloud(api: Record<'getEffects' | 'addUpdateEffects', Mock>) {
  const cloud = {
    effects: [...scenes],
    /** Replaces effects with the same id, and adds the others at the end. */
    store(changed: readonly Effect[]) {
      const byId = new Map([...cloud.effects, ...changed].map((effect) => [effect.id, effect]));
      cloud.effects = JSON.parse(JSON.stringify([...byId.values()]));
    },
    find: (id: number) => cloud.effects.find((effect) => effect.id === id),
  };
  api.getEffects.mockImplementation(async () => cloud.effects);
  api.addUpdateEffects.mockImplementation(async (changed: readonly Effect[]) => {
    cloud.store(changed);
    return '';
  });
  return cloud;
}
