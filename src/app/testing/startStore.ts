import { vi } from 'vitest';

export type StoringPhone = ReturnType<typeof createStoringPhone>;

/**
 * Creates a phone that stores the app's state, so that a test can start the app again and again. The phone's storage can
 * fail or be slow.
 */
export function createStoringPhone() {
  const plain = new Map<string, string>();
  const secrets = new Map<string, string>();
  /** Writes are carried out in the order of the calls, as on a real phone. */
  let lastWrite: Promise<unknown> = Promise.resolve();
  let heldWrite: Promise<void> | undefined;

  const phone = {
    /** If set, every read fails with this error. */
    readError: undefined as Error | undefined,
    /** If set, every write fails with this error. */
    writeError: undefined as Error | undefined,
    /** How often the app has written or removed something. */
    writes: 0,
    /** Sends the app into the background. */
    hideApp: () => {},
    secrets,
    storeState: (state: object) => void plain.set('persist:tovra', JSON.stringify(state)),
    storeText: (text: string) => void plain.set('persist:tovra', text),
    /** Returns the stored state, which doesn't include the secrets. */
    getStoredState: () => JSON.parse(plain.get('persist:tovra') ?? '{}'),
    /** Makes the next write wait until one of the returned functions is called. Later writes wait for it. */
    holdNextWrite() {
      let finish = () => {};
      let fail = () => {};
      heldWrite = new Promise((resolve, reject) => {
        finish = resolve;
        fail = () => reject(new Error('The phone is full'));
      });
      return { finish: () => finish(), fail: () => fail() };
    },
    /** What the app sees of the phone, as modules of `src/platform`. */
    modules: {
      storage: { openStorage: () => createStorage(plain), secureStorage: createStorage(secrets) },
      appState: {
        getAppState: () => 'active',
        onAppStateChange(listener: (state: string) => void) {
          phone.hideApp = () => listener('background');
        },
      },
    },
  };

  function createStorage(entries: Map<string, string>) {
    function write(change: () => void): Promise<void> {
      phone.writes++;
      const release = heldWrite;
      heldWrite = undefined;
      const writing = lastWrite.then(async () => {
        await release;
        if (phone.writeError) throw phone.writeError;
        change();
      });
      lastWrite = writing.catch(() => {});
      return writing;
    }
    return {
      async getItem(key: string) {
        if (phone.readError) throw phone.readError;
        return entries.get(key) ?? null;
      },
      setItem: (key: string, value: string) => write(() => entries.set(key, value)),
      removeItem: (key: string) => write(() => entries.delete(key)),
    };
  }
  return phone;
}

/** Returns a saga with the app's background tasks. It is called after all modules have been reset. */
type LoadRootSaga = () => Promise<() => Generator>;

const withoutTasks: LoadRootSaga = async () => function* () {};

/**
 * Creates the app's store as a start of the app does. It may still be reading the stored state. By default, nothing runs in
 * the background.
 */
export async function openStore(phone: StoringPhone, loadRootSaga = withoutTasks) {
  vi.resetModules();
  vi.doMock('#/platform/storage', () => phone.modules.storage);
  vi.doMock('#/platform/appState', () => phone.modules.appState);
  vi.doMock('#/platform/network', () => ({
    getNetworkState: async () => ({ type: 'wifi', isConnected: true }),
    onNetworkChange: () => () => {},
  }));
  vi.doMock('#/app/rootSaga', async () => ({ rootSaga: await loadRootSaga() }));
  const { store, restored } = await import('#/app/store');
  const { useDialogs } = await import('#/platform/dialogs');
  return {
    store,
    restored,
    /** Returns the titles of the alerts that the user sees. */
    getAlerts: () => useDialogs.getState().dialogs.map(({ title }) => title),
  };
}

/** Starts the app's store, and waits until it has restored the stored state. */
export async function startStore(phone: StoringPhone, loadRootSaga?: LoadRootSaga) {
  const app = await openStore(phone, loadRootSaga);
  await app.restored;
  return app;
}
