import { vi } from 'vitest';
import { sleep } from '#/core/time';
import type { Effect } from '#/devices/effects/effect';

/*
 * A cloud that stores effects, such as the user's scenes. Screens use it if a test replaces the app's API:
 *
 *     vi.mock('#/communication/cloud/api/ApiProvider', () => import('../testing/effectsCloud'));
 */

const saved = '';
/** The API has already told the user why. */
const refused = undefined;
const connectionLost = new Error('Network Error');

const api = {
  getEffects: vi.fn(async () => {
    await sleep(effectsCloud.latency);
    return effectsCloud.effects;
  }),
  addUpdateEffects: vi.fn(async (changed: readonly Effect[]): Promise<string | undefined> => {
    await sleep(effectsCloud.latency);
    effectsCloud.store(changed);
    return saved;
  }),
  deleteEffects: vi.fn(async (ids: readonly number[]): Promise<string | undefined> => {
    await sleep(effectsCloud.latency);
    if (!ids.every(effectsCloud.find)) return refused;
    effectsCloud.effects = effectsCloud.effects.filter(({ id }) => !ids.includes(id));
    return saved;
  }),
};

export const useApi = () => api;

export const effectsCloud = {
  api,
  effects: [] as Effect[],
  /** How long each request takes, in milliseconds. */
  latency: 0,
  /** Starts again with these effects. */
  reset(effects: readonly Effect[]) {
    for (const request of Object.values(api)) request.mockReset();
    effectsCloud.effects = [...effects];
  },
  /** Replaces effects with the same id, and adds the others at the end. */
  store(changed: readonly Effect[]) {
    const byId = new Map([...effectsCloud.effects, ...changed].map((effect) => [effect.id, effect]));
    effectsCloud.effects = JSON.parse(JSON.stringify([...byId.values()]));
  },
  find: (id: number) => effectsCloud.effects.find((effect) => effect.id === id),
  failNextRead() {
    api.getEffects.mockRejectedValueOnce(connectionLost);
  },
  refuseNextSave() {
    api.addUpdateEffects.mockResolvedValueOnce(refused);
  },
  refuseNextRemoval() {
    api.deleteEffects.mockResolvedValueOnce(refused);
  },
  /** The cloud saves the next effect, but its response doesn't arrive. */
  loseNextResponse() {
    api.addUpdateEffects.mockImplementationOnce(async (effects) => {
      effectsCloud.store(effects);
      throw connectionLost;
    });
  },
};
