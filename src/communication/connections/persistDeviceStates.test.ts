import { beforeEach, describe, expect, it, vi } from 'vitest';
import { sleep } from '#/core/time';

/*
 * The latest states of all devices are stored, so that the app can show them immediately after its next start. Reading
 * them takes a moment, in which devices may already report newer values.
 */

const KEY = 'device-state-storage';
const storage = new Map<string, string>();
/** The storage returns the states only when this is called. Until then, the app waits for them. */
let finishReading = () => {};

vi.mock('#/platform/storage', () => ({
  secureStorage: {},
  openStorage: () => ({
    getItem: async (key: string) => {
      if (key === KEY) await new Promise<void>((resolve) => (finishReading = resolve));
      return storage.get(key) ?? null;
    },
    setItem: async (key: string, value: string) => void storage.set(key, value),
  }),
}));

const storedStates = () => JSON.parse(storage.get(KEY) ?? 'null')?.deviceState;

/** Simulates a start of the app. The states of the last run arrive only when the test calls `restoreStates`. */
async function startApp() {
  vi.resetModules();
  const { persistDeviceStates } = await import('./persistDeviceStates');
  const { useDeviceStateStore } = await import('./deviceStateStore');
  const restored = persistDeviceStates();
  return {
    ...useDeviceStateStore.getState(),
    shownStates: () => useDeviceStateStore.getState().deviceState,
    async restoreStates() {
      finishReading();
      await restored;
    },
  };
}

beforeEach(() => storage.clear());

describe('after a start of the app', () => {
  it('a report that arrives before the stored states replaces only its own values', async () => {
    storage.set(KEY, '{"deviceState":{"lamp":{"status":"off","mode":"cct"},"vacuum":{"cleaning":"on"}}}');
    const app = await startApp();
    app.updateDeviceState({ localDeviceId: 'lamp', state: { status: 'on' } });
    await app.restoreStates();

    const expectedStates = { lamp: { status: 'on', mode: 'cct' }, vacuum: { cleaning: 'on' } };
    expect(app.shownStates()).toEqual(expectedStates);
    expect(storedStates()).toEqual(expectedStates);
  });

  it('nothing is overwritten before the stored states have arrived', async () => {
    storage.set(KEY, '{"deviceState":{"lamp":{"status":"off"}}}');
    const app = await startApp();
    app.updateDeviceState({ localDeviceId: 'lamp', state: { status: 'on' } });
    await sleep(50); // longer than a write takes

    expect(storedStates()).toEqual({ lamp: { status: 'off' } });
  });

  it('a damaged file is ignored', async () => {
    storage.set(KEY, 'damaged');
    const app = await startApp();
    await app.restoreStates();

    expect(app.shownStates()).toEqual({});
  });

  it('stored values that would crash a screen are dropped', async () => {
    const objectWithoutText = '{"toString":4000}'; // can't be converted to a text, as a screen would do
    storage.set(
      KEY,
      `{"deviceState":{"lamp":{"status":"on","temperature":${objectWithoutText}},"vacuum":null}}`,
    );
    const app = await startApp();
    await app.restoreStates();

    expect(app.shownStates()).toEqual({ lamp: { status: 'on' } });
  });
});

describe('while the app runs', () => {
  it('the latest states are stored, without removed devices', async () => {
    const { restoreStates, updateDeviceState, removeDeviceState } = await startApp();
    await restoreStates();

    for (const brightness of [1, 2, 3]) updateDeviceState({ localDeviceId: 'lamp', state: { brightness } });
    updateDeviceState({ localDeviceId: 'removed-lamp', state: {} });
    removeDeviceState('removed-lamp');

    await vi.waitFor(() => expect(storedStates()).toEqual({ lamp: { brightness: 3 } }));
  });

  it('all stored states are deleted at a logout', async () => {
    storage.set(KEY, '{"deviceState":{"lamp":{"status":"off"}}}');
    const { restoreStates, resetAllState } = await startApp();
    await restoreStates();
    expect(storedStates()).toEqual({ lamp: { status: 'off' } });

    resetAllState();

    await vi.waitFor(() => expect(storedStates()).toEqual({}));
  });
});
