/*
 * Runs the restoring and storing of device states together with the state store, on a fake storage
 * kept in a map. The fake holds back the answer for the states' key until a test calls restore, so
 * a test can send reports before the old states are known. Each start loads the modules again,
 * while the map lives on and plays the part of the disk. The tests change states through the
 * store's own actions, then compare the store with the stored text.
 */
import { beforeEach, expect, it, vi } from 'vitest';

const KEY = 'device-state-storage';
const stored = new Map<string, string>();
let answerRead = () => {};
vi.mock('#/platform/storage', () => ({
  secureStorage: {},
  openStorage: () => ({
    getItem: async (key: string) => {
      // Only the states' key waits; other keys are answered at once. The resolve function escapes
      // to answerRead, so the test decides when the read ends.
      if (key === KEY) await new Promise<void>((resolve) => (answerRead = resolve));
      return stored.get(key) ?? null;
    },
    setItem: async (key: string, value: string) => void stored.set(key, value),
  }),
}));

/** Simulates a start of the app. */
async function start() {
  vi.resetModules();
  const { persistDeviceStates } = await import('./persistDeviceStates');
  const { useDeviceStateStore, ...selectors } = await import('./deviceStateStore');
  // Not awaited here, because the read can't finish before restore has answered it.
  const read = persistDeviceStates();
  return {
    ...selectors,
    store: useDeviceStateStore,
    async restore() {
      answerRead();
      await read;
    },
  };
}

/**
 * Undefined while nothing is stored, since the text 'null' then parses to null.
 */
const kept = () => JSON.parse(stored.get(KEY) ?? 'null')?.deviceState;

beforeEach(() => stored.clear());

it('replaces whole values, and leaves other devices unchanged', async () => {
  const { store, getDeviceStateByMessageKey, getDeviceStatesByIdList, getDeviceStateById } = await start();
  const { updateDeviceState } = store.getState();
  updateDeviceState({ localDeviceId: 'a', state: { status: 'on', color: { red: 10, green: 20 } } });
  updateDeviceState({ localDeviceId: 'b', state: { status: 'off' } });
  // Kept to check by identity below that an update of one device doesn't replace the state object
  // of another.
  const other = getDeviceStateById('b')(store.getState());
  updateDeviceState({ localDeviceId: 'a', state: { color: { red: 90 } } });
  const state = store.getState();
  // Color has lost its green: an update merges the values of a device, but not what is inside a
  // value.
  expect(state.deviceState).toEqual({ a: { status: 'on', color: { red: 90 } }, b: { status: 'off' } });
  expect(getDeviceStateById('b')(state)).toBe(other);
  expect(getDeviceStateByMessageKey('a', 'status')(state)).toBe('on');
  expect(getDeviceStateByMessageKey('', 'status')(state)).toBeUndefined();
  expect(getDeviceStatesByIdList(['b', 'c'])(state)).toEqual({ b: { status: 'off' } });
});

it('restores old states without overwriting newer reports', async () => {
  stored.set(KEY, '{"deviceState":{"a":{"status":"off","mode":"cct"},"b":{"status":"on"}}}');
  const { store, restore } = await start();
  store.getState().updateDeviceState({ localDeviceId: 'a', state: { status: 'on' } });
  expect(kept().a.status).toBe('off'); // nothing is stored before the old states are known
  await restore();
  // For lamp a, the reported status wins over the stored one, while mode, which wasn't reported,
  // comes from the storage.
  const expected = { a: { status: 'on', mode: 'cct' }, b: { status: 'on' } };
  expect(store.getState().deviceState).toEqual(expected);
  expect(kept()).toEqual(expected);
});

// An own toString that isn't a function hides the inherited one, so converting such an object to a
// text throws. The cases cover it directly, nested in an object and inside an array.
it.each([
  ['brightness', { percentage: { toString: 1 } }],
  ['temperature', { toString: 4000 }],
  ['color', [{ red: { toString: null } }]],
  ['active_scene', { toString: '105', valueOf: 105 }],
])('drops a %s that can’t be rendered, whether reported or stored', async (messageKey, odd) => {
  stored.set(KEY, JSON.stringify({ deviceState: { a: { status: 'on', [messageKey]: odd }, b: null } }));
  const { store, restore } = await start();
  await restore();
  expect(store.getState().deviceState).toEqual({ a: { status: 'on' } });
  const { updateDeviceState } = store.getState();
  // A valid value comes first, to show that an odd one is dropped alone: the old '40' stays, while
  // the status from the same report still becomes 'off'.
  updateDeviceState({ localDeviceId: 'a', state: { [messageKey]: '40' } });
  updateDeviceState({ localDeviceId: 'a', state: { status: 'off', [messageKey]: odd } });
  expect(store.getState().deviceState).toEqual({ a: { status: 'off', [messageKey]: '40' } });
});

it('stores every change, and deletes all states at a logout', async () => {
  stored.set(KEY, 'damaged');
  const { store, restore } = await start();
  await restore();
  const { updateDeviceState, removeDeviceState, resetAllState } = store.getState();
  for (const brightness of [1, 2, 3]) updateDeviceState({ localDeviceId: 'a', state: { brightness } });
  updateDeviceState({ localDeviceId: 'b', state: {} });
  removeDeviceState('b');
  // The actions return before the write is done, so the test has to wait for the storage.
  await vi.waitFor(() => expect(kept()).toEqual({ a: { brightness: 3 } }));
  resetAllState();
  await vi.waitFor(() => expect(kept()).toEqual({}));
});
