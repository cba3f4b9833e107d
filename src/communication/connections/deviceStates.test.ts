import { beforeEach, expect, it, vi } from 'vitest';

const KEY = 'device-state-storage';
const stored = new Map<string, string>();
let answerRead = () => {};
vi.mock('#/platform/storage', () => ({
  secureStorage: {},
  openStorage: () => ({
    getItem: async (key: string) => {
      if (key === KEY) await new Promise<void>((resolve) => (answerRead = resolve));
      return stored.get(key) ?? null;
    },
    setItem: async (key: string, value: string) => void stored.set(key, value),
  }),
}));

/** The app as after a start. */
async function start() {
  vi.resetModules();
  const { keepDeviceStates } = await import('./keepDeviceStates');
  const { useDeviceStateStore, ...selectors } = await import('./deviceStateStore');
  const read = keepDeviceStates();
  return {
    ...selectors,
    store: useDeviceStateStore,
    async restore() {
      answerRead();
      await read;
    },
  };
}

const kept = () => JSON.parse(stored.get(KEY) ?? 'null')?.deviceState;

beforeEach(() => stored.clear());

it('lays new values over old ones, each whole, and leaves other devices as they were', async () => {
  const { store, getDeviceStateByMessageKey, getDeviceStatesByIdList, getDeviceStateById } = await start();
  const { updateDeviceState } = store.getState();
  updateDeviceState({ localDeviceId: 'a', state: { status: 'on', color: { red: 10, green: 20 } } });
  updateDeviceState({ localDeviceId: 'b', state: { status: 'off' } });
  const other = getDeviceStateById('b')(store.getState());
  updateDeviceState({ localDeviceId: 'a', state: { color: { red: 90 } } });
  const state = store.getState();
  expect(state.deviceState).toEqual({ a: { status: 'on', color: { red: 90 } }, b: { status: 'off' } });
  expect(getDeviceStateById('b')(state)).toBe(other);
  expect(getDeviceStateByMessageKey('a', 'status')(state)).toBe('on');
  expect(getDeviceStateByMessageKey('', 'status')(state)).toBeUndefined();
  expect(getDeviceStatesByIdList(['b', 'c'])(state)).toEqual({ b: { status: 'off' } });
});

it('brings old states back without replacing what devices said meanwhile', async () => {
  stored.set(KEY, '{"deviceState":{"a":{"status":"off","mode":"cct"},"b":{"status":"on"}}}');
  const { store, restore } = await start();
  store.getState().updateDeviceState({ localDeviceId: 'a', state: { status: 'on' } });
  expect(kept().a.status).toBe('off'); // nothing is written before the old states are known
  await restore();
  const expected = { a: { status: 'on', mode: 'cct' }, b: { status: 'on' } };
  expect(store.getState().deviceState).toEqual(expected);
  expect(kept()).toEqual(expected);
});

it.each([
  ['brightness', { percentage: { toString: 1 } }],
  ['temperature', { toString: 4000 }],
  ['color', [{ red: { toString: null } }]],
  ['active_scene', { toString: '105', valueOf: 105 }],
])('no %s is kept that nobody could draw, be it reported or stored', async (messageKey, odd) => {
  stored.set(KEY, JSON.stringify({ deviceState: { a: { status: 'on', [messageKey]: odd }, b: null } }));
  const { store, restore } = await start();
  await restore();
  expect(store.getState().deviceState).toEqual({ a: { status: 'on' } });
  const { updateDeviceState } = store.getState();
  updateDeviceState({ localDeviceId: 'a', state: { [messageKey]: '40' } });
  updateDeviceState({ localDeviceId: 'a', state: { status: 'off', [messageKey]: odd } });
  expect(store.getState().deviceState).toEqual({ a: { status: 'off', [messageKey]: '40' } });
});

it('stores every change, and nothing outlives a logout', async () => {
  stored.set(KEY, 'damaged');
  const { store, restore } = await start();
  await restore();
  const { updateDeviceState, removeDeviceState, resetAllState } = store.getState();
  for (const brightness of [1, 2, 3]) updateDeviceState({ localDeviceId: 'a', state: { brightness } });
  updateDeviceState({ localDeviceId: 'b', state: {} });
  removeDeviceState('b');
  await vi.waitFor(() => expect(kept()).toEqual({ a: { brightness: 3 } }));
  resetAllState();
  await vi.waitFor(() => expect(kept()).toEqual({}));
});
