/*
 * Each test fills the fake storage, starts the app with fresh modules, and then compares the
 * states in the store with those in the storage. The first group covers what a start does with
 * stored states, including early reports, a read that never ends and unusable data. The second
 * covers changes after the start, which reach the storage a little later.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { storedTexts } from '#/core/testing/fakeStorage';

// The app stores the states of all devices, and reads them again at its next start.

vi.mock('#/platform/storage', () => import('#/core/testing/fakeStorage'));

const KEY = 'device-state-storage';
const storeStates = (deviceState: object) => storedTexts.set(KEY, JSON.stringify({ deviceState }));
/**
 * Undefined if nothing is stored, which differs from the empty object that remains after a logout.
 */
const storedStates = () => JSON.parse(storedTexts.get(KEY) ?? 'null')?.deviceState;

/** Loads the modules again, so that they know nothing of the last run. */
async function startApp() {
  vi.resetModules();
  // Imported only after the reset, so that all three modules come from the same fresh load. A
  // store or storage imported at the top of the file would not be the one that persistDeviceStates
  // uses.
  const { persistDeviceStates } = await import('./persistDeviceStates');
  const { useDeviceStateStore } = await import('./deviceStateStore');
  const { appAsyncStorage } = await import('#/core/appStorage');
  // A function, because the store replaces its map at each change and a copy taken here would go
  // stale.
  const shownStates = () => useDeviceStateStore.getState().deviceState;
  return { ...useDeviceStateStore.getState(), appAsyncStorage, persistDeviceStates, shownStates };
}

beforeEach(() => storedTexts.clear());
// One test switches to fake timers, with which the waiting in later tests would not work as
// intended.
afterEach(() => void vi.useRealTimers());

describe('after a start of the app', () => {
  it('an early report replaces only its own values', async () => {
    storeStates({ lamp: { status: 'off', mode: 'cct' }, vacuum: { cleaning: 'on' } });
    const app = await startApp();

    // Left running, so that the report below arrives before the stored states are merged in.
    const reading = app.persistDeviceStates();
    app.updateDeviceState({ localDeviceId: 'lamp', state: { status: 'on' } });
    await reading;

    const expectedStates = { lamp: { status: 'on', mode: 'cct' }, vacuum: { cleaning: 'on' } };
    expect(app.shownStates()).toEqual(expectedStates);
    expect(storedStates()).toEqual(expectedStates);
  });

  it('nothing is overwritten before the stored states have been read', async () => {
    storeStates({ lamp: { status: 'off' } });
    const app = await startApp();
    const neverRead = new Promise<null>(() => {});
    // Only the read of the states hangs; other keys are answered with null.
    const readItem = async (key: string) => (key === KEY ? neverRead : null);
    vi.spyOn(app.appAsyncStorage, 'getItem').mockImplementation(readItem);
    vi.useFakeTimers();

    // Never resolves in this test, so it must not be awaited.
    void app.persistDeviceStates();
    app.updateDeviceState({ localDeviceId: 'lamp', state: { status: 'on' } });
    await vi.advanceTimersByTimeAsync(60_000); // a minute, in which the app is still reading

    // The early report is in the store by now, but writing it would have lost the lamp's old
    // state.
    expect(storedStates()).toEqual({ lamp: { status: 'off' } });
  });

  it('a damaged file is ignored', async () => {
    storedTexts.set(KEY, 'damaged');
    const app = await startApp();
    await app.persistDeviceStates();

    expect(app.shownStates()).toEqual({});
  });

  it('stored values that would crash a screen are dropped', async () => {
    const noText = { toString: 4000 }; // an object that can't be converted to a text
    // The vacuum's null isn't a state at all, so its whole entry goes, whereas the lamp loses only
    // its temperature.
    storeStates({ lamp: { status: 'on', temperature: noText }, vacuum: null });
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

    // The three changes come faster than the writes, so the storage may skip a value. Only the
    // last one has to arrive.
    await vi.waitFor(() => expect(storedStates()).toEqual({ lamp: { brightness: 3 } }));
  });

  it('the state of a removed device is deleted', async () => {
    storeStates({ lamp: { status: 'off' }, vacuum: { cleaning: 'on' } });
    const app = await startApp();
    await app.persistDeviceStates();

    app.removeDeviceState('vacuum');

    await vi.waitFor(() => expect(storedStates()).toEqual({ lamp: { status: 'off' } }));
  });

  it('all stored states are deleted at a logout', async () => {
    storeStates({ lamp: { status: 'off' } });
    const app = await startApp();
    await app.persistDeviceStates();
    // Makes sure that the states survived the start, so that the empty result below can only come
    // from the logout.
    expect(storedStates()).toEqual({ lamp: { status: 'off' } });

    app.resetAllState();

    await vi.waitFor(() => expect(storedStates()).toEqual({}));
  });
});
