import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';

// The app stores the states of all devices, and reads them again at its next start.

const KEY = 'device-state-storage';
const storage = new Map<string, string>();
let isReadingStuck = false;

vi.mock('#/platform/storage', () => ({
  secureStorage: {},
  openStorage: () => ({
    getItem: async (key: string) => {
      if (key === KEY && isReadingStuck) await new Promise(() => {});
      return storage.get(key) ?? null;
    },
    setItem: async (key: string, value: string) => void storage.set(key, value),
  }),
}));

const storedStates = () => JSON.parse(storage.get(KEY) ?? 'null')?.deviceState;

/** Loads the modules again, so that they know nothing of the last run. */
async function startApp() {
  vi.resetModules();
  const { persistDeviceStates } = await import('./persistDeviceStates');
  const { useDeviceStateStore } = await import('./deviceStateStore');
  const shownStates = () => useDeviceStateStore.getState().deviceState;
  return { ...useDeviceStateStore.getState(), persistDeviceStates, shownStates };
}

beforeEach(() => {
  storage.clear();
  isReadingStuck = false;
});
afterEach(() => void vi.useRealTimers());

describe('after a start of the app', () => {
  it('an early report replaces only its own values', async () => {
    storage.set(KEY, '{"deviceState":{"lamp":{"status":"off","mode":"cct"},"vacuum":{"cleaning":"on"}}}');
    const app = await startApp();

    const reading = app.persistDeviceStates();
    app.updateDeviceState({ localDeviceId: 'lamp', state: { status: 'on' } });
    await reading;

    const expectedStates = { lamp: { status: 'on', mode: 'cct' }, vacuum: { cleaning: 'on' } };
    expect(app.shownStates()).toEqual(expectedStates);
    expect(storedStates()).toEqual(expectedStates);
  });

  it('nothing is overwritten before the stored states have been read', async () => {
    storage.set(KEY, '{"deviceState":{"lamp":{"status":"off"}}}');
    isReadingStuck = true;
    const app = await startApp();
    vi.useFakeTimers();

    void app.persistDeviceStates();
    app.updateDeviceState({ localDeviceId: 'lamp', state: { status: 'on' } });
    await vi.advanceTimersByTimeAsync(60_000); // a minute, in which reading doesn’t finish

    expect(storedStates()).toEqual({ lamp: { status: 'off' } });
  });

  it('a damaged file is ignored', async () => {
    storage.set(KEY, 'damaged');
    const app = await startApp();
    await app.persistDeviceStates();

    expect(app.shownStates()).toEqual({});
  });

  it('stored values that would crash a screen are dropped', async () => {
    const noText = '{"toString":4000}'; // an object that can't be converted to a text
    storage.set(KEY, `{"deviceState":{"lamp":{"status":"on","temperature":${noText}},"vacuum":null}}`);
    const app = await startApp();
    await app.persistDeviceStates();

    expect(app.shownStates()).toEqual({ lamp: { status: 'on' } });
  });
});

describe('while the app runs', () => {
  it('the latest states are stored', async () => {
    const app = await startApp();
    await app.persistDeviceStates();

    for (const brightness of [1, 2, 3])
      app.updateDeviceState({ localDeviceId: 'lamp', state: { brightness } });

    await vi.waitFor(() => expect(storedStates()).toEqual({ lamp: { brightness: 3 } }));
  });

  it('the state of a removed device is deleted', async () => {
    storage.set(KEY, '{"deviceState":{"lamp":{"status":"off"},"vacuum":{"cleaning":"on"}}}');
    const app = await startApp();
    await app.persistDeviceStates();

    app.removeDeviceState('vacuum');

    await vi.waitFor(() => expect(storedStates()).toEqual({ lamp: { status: 'off' } }));
  });

  it('all stored states are deleted at a logout', async () => {
    storage.set(KEY, '{"deviceState":{"lamp":{"status":"off"}}}');
    const app = await startApp();
    await app.persistDeviceStates();
    expect(storedStates()).toEqual({ lamp: { status: 'off' } });

    app.resetAllState();

    await vi.waitFor(() => expect(storedStates()).toEqual({}));
  });
});
