import { SHOULD_AUTOBATCH } from '@reduxjs/toolkit';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import type { DeviceRecord } from '#/devices/devicesSlice';

/** The phone's plain and secure storage, which outlive the app. */
const plain = new Map<string, string>();
const secure = new Map<string, string>();
let failingReads = 0;
let failingWrites = 0;
let failure = new Error();
const writes: string[] = [];
/** While this is set, writes finish only once it resolves. */
let slowDisk: Promise<void> | undefined;
let hideApp = () => {};

const storageOver = (entries: Map<string, string>) => ({
  getItem: async (key: string) => {
    if (failingReads > 0 && failingReads--) throw new Error('The phone is busy');
    return entries.get(key) ?? null;
  },
  setItem: async (key: string, value: string) => {
    if (failingWrites > 0 && failingWrites--) throw failure;
    writes.push(key);
    await slowDisk;
    entries.set(key, value);
  },
  removeItem: async (key: string) => {
    writes.push(key);
    await slowDisk;
    entries.delete(key);
  },
});

vi.mock('#/platform/storage', () => ({
  openStorage: () => storageOver(plain),
  secureStorage: storageOver(secure),
}));
vi.mock('#/platform/network', () => ({
  getNetworkState: async () => ({ type: 'wifi', isConnected: true }),
  onNetworkChange: () => () => {},
}));
vi.mock('#/platform/appState', () => ({
  onAppStateChange: (listener: (state: string) => void) => {
    hideApp = () => listener('background');
  },
}));
vi.mock('./rootSaga', () => ({ rootSaga: function* () {} }));

/** Creates the app's store again, as a restart of the app does. */
async function start() {
  vi.resetModules();
  const { store, restored } = await import('./store');
  const devices = await import('#/devices/devicesSlice');
  const { accountActions } = await import('#/core/account/accountSlice');
  const { wifiActions } = await import('#/devices/wifiSlice');
  return { store, restored, ...devices, accountActions, wifiActions };
}

type App = Awaited<ReturnType<typeof start>>;

async function startAndRestore(): Promise<App> {
  const app = await start();
  await app.restored;
  return app;
}

const letWrite = () => vi.advanceTimersByTimeAsync(3000);

const lamp = (localDeviceId: string): DeviceRecord => ({
  localDeviceId,
  productId: '@tovra.lighting.rgb-cw-ww.e27',
  hardwareRevision: '2',
  onboardingComplete: true,
  aesKey: `key-of-${localDeviceId}`,
  accessToken: `token-of-${localDeviceId}`,
});

const storedText = () => plain.get('persist:tovra') ?? '';

beforeEach(() => {
  vi.useFakeTimers();
  plain.clear();
  secure.clear();
  writes.length = 0;
  failingReads = 0;
  failingWrites = 0;
  failure = new Error('The phone is full');
  slowDisk = undefined;
});

describe('the stored state', () => {
  it('uses the initial value for a field that an older app did not store', async () => {
    plain.set('persist:tovra', JSON.stringify({ app: { isAdmin: true }, gone: { from: 'an older app' } }));
    const { store } = await startAndRestore();
    expect(store.getState().app).toMatchObject({ isAdmin: true, skipFWUpdate: true });
    expect(store.getState()).not.toHaveProperty('gone');
  });

  it('drops what a cloud at another address has sent, and keeps the user’s own data', async () => {
    const config = { version: '2', configBaseURL: 'http://gone/assets', themes: [] };
    const app = { isAdmin: true, config, termsOfUse: '[Help](http://gone/help)' };
    plain.set(
      'persist:tovra',
      JSON.stringify({ app, account: { terms: true }, toldBy: 'http://gone/assets' }),
    );
    const { store } = await startAndRestore();
    const { builtInAppConfig } = await import('#/core/appConfig/builtInAppConfig');
    expect(store.getState()).toMatchObject({
      app: { isAdmin: true, config: builtInAppConfig },
      account: { terms: true },
    });
    expect(store.getState().app.termsOfUse).toBeUndefined();
  });

  it('is read again until that works, and not overwritten before', async () => {
    const stored = {
      devices: { a: { localDeviceId: 'a' } },
      account: { terms: true },
      wifi: { ssid: 'old', lastSavedSsid: 'old' },
    };
    plain.set('persist:tovra', JSON.stringify(stored));
    secure.set('tovra-account-token', 'the-account-token');
    failingReads = 40;
    const { store, wifiActions } = await start();
    store.dispatch(wifiActions.setWifiSsid('new'));
    await vi.advanceTimersByTimeAsync(6000);
    expect(store.getState().devices).toEqual({});
    expect(writes).not.toContain('persist:tovra');

    await vi.advanceTimersByTimeAsync(30_000);
    expect(store.getState().devices).toEqual({ a: { localDeviceId: 'a', productId: '' } });
    expect(store.getState().account).toMatchObject({ terms: true, accountToken: 'the-account-token' });
    // The Wi-Fi name has changed in the meantime, so the stored one is out of date.
    expect(store.getState().wifi).toEqual({ ssid: 'new', password: '' });
  });

  it('is written again after a failure', async () => {
    const { store, accountActions } = await startAndRestore();
    await letWrite();
    failingWrites = 3;
    store.dispatch(accountActions.setAccountToken('the-account-token'));
    store.dispatch(accountActions.setTermsAccepted(true));
    await letWrite();
    expect(JSON.parse(storedText()).account.terms).toBe(true);
    expect([...secure.values()]).toEqual(['the-account-token']);
  });

  it('is written only if it has changed, and before the app goes into the background', async () => {
    const { store, deviceActions } = await startAndRestore();
    const { networkActions } = await import('#/core/networkSlice');
    await letWrite();
    writes.length = 0;
    store.dispatch(networkActions.setConnectivity(false));
    hideApp();
    await letWrite();
    expect(writes).toEqual([]);

    store.dispatch({ ...deviceActions.addDevice(lamp('a')), meta: { [SHOULD_AUTOBATCH]: true } });
    hideApp();
    await vi.advanceTimersByTimeAsync(0);
    expect(JSON.parse(storedText()).devices).toHaveProperty('a');
  });

  it('causes an alert if it can no longer be written', async () => {
    const { store, accountActions } = await startAndRestore();
    const { useDialogs } = await import('#/platform/dialogs');
    await letWrite();
    failingWrites = Number.POSITIVE_INFINITY;
    store.dispatch(accountActions.setTermsAccepted(true));
    await letWrite();
    expect(useDialogs.getState().dialogs).toEqual([]);
    for (let round = 0; round < 5; round++) await letWrite();
    expect(useDialogs.getState().dialogs).toHaveLength(1);
    failingWrites = 0;
    await letWrite();
    expect(JSON.parse(storedText()).account.terms).toBe(true);
  });

  it('causes no alert if another window has taken over the phone', async () => {
    const { store, accountActions } = await startAndRestore();
    const { useDialogs } = await import('#/platform/dialogs');
    const { PhoneLostError } = await import('#/platform/phoneLink');
    await letWrite();
    failingWrites = Number.POSITIVE_INFINITY;
    failure = new PhoneLostError();
    for (let round = 0; round < 10; round++) {
      store.dispatch(accountActions.setTermsAccepted(round % 2 === 0));
      await letWrite();
    }
    expect(useDialogs.getState().dialogs).toEqual([]);
  });

  it('leaves out only values that can’t be serialised', async () => {
    const { store, deviceActions, wifiActions } = await startAndRestore();
    const endless: Record<string, unknown> = {};
    endless.again = endless;
    store.dispatch(deviceActions.setDevices({ a: { ...lamp('a'), state: endless }, b: lamp('b') }));
    store.dispatch(wifiActions.setWifiSsid('home'));
    await letWrite();
    const { devices, wifi } = JSON.parse(storedText());
    expect(devices).toMatchObject({ a: { hardwareRevision: '2' }, b: { hardwareRevision: '2' } });
    expect(devices.a.state).toEqual({});
    expect(wifi.ssid).toBe('home');
  });

  it.each([
    ['and no newer one exists', undefined],
    ['after a newer one', 'new'],
  ])('loses no changes if a slow write fails %s', async (_case, newer) => {
    const { store, wifiActions } = await startAndRestore();
    await letWrite();
    let fail = (_error: Error) => {};
    slowDisk = new Promise((_resolve, reject) => {
      fail = reject;
    });
    store.dispatch(wifiActions.setWifiSsid('old'));
    hideApp();
    await letWrite();
    slowDisk = undefined;
    if (newer) store.dispatch(wifiActions.setWifiSsid(newer));
    hideApp();
    fail(new Error('The phone is full'));
    await letWrite();
    expect(JSON.parse(storedText()).wifi.ssid).toBe(newer ?? 'old');
  });

  it('is replaced by the initial state if it is damaged', async () => {
    plain.set('persist:tovra', '{"devices":{"a"');
    const { store } = await startAndRestore();
    expect(store.getState().devices).toEqual({});
  });

  it('keeps everything but the parts that were stored with another type', async () => {
    const lamp = { localDeviceId: 'b', firmwareVersion: 3 };
    plain.set(
      'persist:tovra',
      JSON.stringify({
        automations: null,
        devices: { a: 'lamp', b: lamp },
        deviceGroups: { list: null },
        timers: [1],
        wifi: { ssid: 'home', netState: null },
      }),
    );
    const { store } = await startAndRestore();
    expect(store.getState()).toMatchObject({
      automations: {},
      devices: { b: { ...lamp, firmwareVersion: '3' } },
      deviceGroups: { list: [] },
      timers: {},
      wifi: { ssid: 'home' },
    });
    expect(store.getState().devices).not.toHaveProperty('a');
  });

  it('is restored without secrets that are damaged', async () => {
    plain.set('persist:tovra', JSON.stringify({ devices: { a: { localDeviceId: 'a' } } }));
    secure.set('tovra-device-keys', '{"a":{"aesKey"');
    const { store } = await startAndRestore();
    expect(store.getState().devices).toEqual({ a: { localDeviceId: 'a', productId: '' } });
  });

  it('drops a login that was still being written when the user logged out', async () => {
    const { store, accountActions } = await startAndRestore();
    await letWrite();
    let open = () => {};
    slowDisk = new Promise((resolve) => {
      open = resolve;
    });
    store.dispatch(accountActions.setAccountToken('the-account-token'));
    await vi.advanceTimersByTimeAsync(500);
    store.dispatch(accountActions.logout());
    hideApp();
    open();
    await vi.advanceTimersByTimeAsync(0);
    expect(secure.size).toBe(0);
  });

  it('drops the secrets of removed devices and of a user who has logged out', async () => {
    const { store, deviceActions, accountActions } = await startAndRestore();
    store.dispatch(accountActions.setAccountToken('the-account-token'));
    store.dispatch(deviceActions.setDevices({ a: lamp('a'), b: lamp('b') }));
    await letWrite();
    expect([...secure.values()].join()).toMatch(/the-account-token.*key-of-a.*key-of-b/);

    store.dispatch(deviceActions.removeDevice({ localDeviceId: 'a' }));
    await letWrite();
    expect([...secure.values()].join()).not.toContain('key-of-a');
    expect([...secure.values()].join()).toContain('key-of-b');

    store.dispatch(deviceActions.resetDeviceList());
    store.dispatch(accountActions.logout());
    await letWrite();
    expect(secure.size).toBe(0);
  });

  it('is written rarely while one of 500 devices keeps changing, which leaves the other records untouched', async () => {
    const ids = Array.from({ length: 500 }, (_, index) => `device-${index}`);
    const { store, deviceActions, getDeviceById, getDevicesByIdList } = await startAndRestore();
    store.dispatch(deviceActions.setDevices(Object.fromEntries(ids.map((id) => [id, lamp(id)]))));
    await letWrite();
    writes.length = 0;

    const others = getDevicesByIdList(ids.slice(1));
    const before = others(store.getState());
    const neighbour = getDeviceById('device-1')(store.getState());
    for (let percent = 0; percent < 400; percent++) {
      store.dispatch(deviceActions.updateDevice({ localDeviceId: 'device-0', openSlotCount: percent }));
      await vi.advanceTimersByTimeAsync(5);
    }
    await letWrite();

    expect(others(store.getState())).toBe(before);
    expect(getDeviceById('device-1')(store.getState())).toBe(neighbour);
    expect(writes.length).toBeLessThanOrEqual(4);
    expect(JSON.parse(storedText()).devices['device-0'].openSlotCount).toBe(399);

    const after = await startAndRestore();
    expect(after.getDeviceList(after.store.getState())).toHaveLength(500);
    expect(after.store.getState().devices).toEqual(store.getState().devices);
  });
});
