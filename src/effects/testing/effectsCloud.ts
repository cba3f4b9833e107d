import { vi } from 'vitest';
import { sleep } from '#/core/time';
import type { Effect } from '#/devices/effects/effect';
import { showDialog } from '#/platform/dialogs';

/*
 * A cloud that stores effects, such as the user's scenes. Screens use it if a test replaces the app's API:
 *
 *     vi.mock('#/communication/cloud/api/ApiProvider', () => import('../testing/effectsCloud'));
 */

const saved = '';
const connectionLost = new Error('Network Error');

/** Responds like the app's API if the cloud refuses a request: it shows a message, and resolves to undefined. */
async function refuse() {
  showDialog('Refused by the cloud');
  return undefined;
}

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
    if (!ids.every(effectsCloud.find)) return refuse();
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
    api.addUpdateEffects.mockImplementationOnce(refuse);
  },
  refuseNextRemoval() {
    api.deleteEffects.mockImplementationOnce(refuse);
  },
  /** The cloud saves the next effect, but its response doesn't arrive. */
  loseNextResponse() {
    api.addUpdateEffects.mockImplementationOnce(async (effects) => {
      effectsCloud.store(effects);
      throw connectionLost;
    });
  },
};
