import { mkdtemp, readdir, readFile, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { accountActions } from '#/core/account/accountSlice';
import { appActions } from '#/core/appSlice';
import { connectionActions } from '#/devices/connectionsSlice';
import { deviceActions } from '#/devices/devicesSlice';
import { createColourLamp } from '#/devices/testing/deviceRecords';
import { wifiActions } from '#/devices/wifiSlice';

// These tests only need what the app stores, so nothing runs in the background.
vi.mock('#/platform/appState', () => ({ onAppStateChange: () => () => {} }));
vi.mock('./rootSaga', () => ({ rootSaga: function* () {} }));

/** The phone's folder. Each start of the app continues with what the last run has left there. */
let folder = '';
beforeEach(async () => {
  folder = await mkdtemp(join(tmpdir(), 'phone-'));
});
// Retries, because the phone may still be writing a file.
afterEach(() => rm(folder, { recursive: true, force: true, maxRetries: 5 }));

describe('the state of the app', () => {
  it('is restored after a restart, including the secrets', async () => {
    const app = await startApp();
    await storeSecrets(app);
    const { connections, network, cloudQueries, ...stored } = app.store.getState(); // these three are never stored
    await app.phone.close();

    const restarted = await startApp();

    expect(restarted.store.getState()).toMatchObject(stored);
    await restarted.phone.close();
  });

  it('is stored in a file that contains none of the secrets', async () => {
    const app = await startApp();
    await storeSecrets(app);
    await app.phone.close();

    const files = Object.entries(await readFolder());
    const [, state] = files.find(([name]) => name.includes('persist_tovra')) ?? [];
    expect(JSON.parse(state ?? '')).toMatchObject({
      wifi: { ssid: 'home' },
      devices: { lamp: { productId: '@tovra.lighting.rgb-cw-ww.e27' } },
      _persist: { version: -1 }, // the format of the file, which has no numbered versions
    });
    expect(state).not.toContain('secret');
  });

  async function storeSecrets({ store: { dispatch } }: App) {
    const keys = { aesKey: 'secret-key', accessToken: 'secret-access' };
    dispatch(accountActions.setAccountToken('secret-token'));
    dispatch(deviceActions.addDevice(createColourLamp('lamp', keys)));
    dispatch(wifiActions.setWifiCredentials({ ssid: 'home', password: 'secret-password' }));
    await untilStored('"ssid":"home"');
  }
});

it('a setup of a new device does not continue after a restart', async () => {
  const { phone, store } = await startApp();
  store.dispatch(connectionActions.setOnboardingMode('listening'));
  store.dispatch(wifiActions.setWifiSsid('home'));
  await untilStored('"ssid":"home"');
  await phone.close();

  const restarted = await startApp();

  expect(restarted.store.getState().connections).toEqual({ onboardingMode: 'idle' });
  await restarted.phone.close();
});

// If the app crashes again and again, the cause may be stored data. So the app drops its cache, which is everything that
// devices and the cloud will send again.
describe('stored data', () => {
  const lamp = createColourLamp('lamp', { onboardingComplete: true });
  const cache = {
    appConfig: { version: 'cached' },
    productConfig: { productId: lamp.productId, error: true as const }, // stored because the app couldn't load it
    lampState: { status: 'on' },
  };

  beforeEach(async () => {
    const app = await startApp();
    await storeLampAndCache(app);
    await app.phone.close();
  });

  it('is kept completely if the app runs without a crash between two crashes', async () => {
    await runWithCrash();
    expect(await runWithoutCrash()).toMatchObject({ lamp, ...cache });
    await runWithCrash();

    expect(await runWithoutCrash()).toMatchObject({ lamp, ...cache });
  });

  it('is reduced to what cannot be received again if the app crashes twice in a row', async () => {
    await runWithCrash();
    await runWithCrash();

    const found = await runWithoutCrash();

    const builtInConfig = { productId: lamp.productId, deviceTypeId: 'light' }; // instead of the cached error
    expect(found).toMatchObject({ lamp, productConfig: builtInConfig, lampState: undefined });
    expect(found.appConfig).not.toMatchObject(cache.appConfig);
  });

  async function storeLampAndCache({ store: { dispatch } }: App) {
    const { useDeviceStateStore } = await import('#/communication/connections/deviceStateStore');
    const { deviceConfigActions } = await import('#/devices/products/deviceConfigSlice');
    dispatch(deviceActions.addDevice(lamp));
    dispatch(deviceConfigActions.addDeviceConfig(cache.productConfig));
    dispatch(appActions.setConfig(cache.appConfig as never));
    useDeviceStateStore.getState().updateDeviceState({ localDeviceId: 'lamp', state: cache.lampState });
    const storedConfig = '"error":true';
    const storedLampState = '"status":"on"';
    await untilStored(storedConfig);
    await untilStored(storedLampState);
  }

  /** Starts the app, which then ends on its error page. */
  async function runWithCrash() {
    const { phone } = await startApp();
    const { noteFailedRun } = await import('#/core/failedRuns');
    await noteFailedRun();
    await phone.close();
  }

  /** Starts the app, which then forgets earlier crashes. Returns what it has restored. */
  async function runWithoutCrash() {
    const { phone, store } = await startApp();
    const { useDeviceStateStore } = await import('#/communication/connections/deviceStateStore');
    const { devices, deviceConfig, app } = store.getState();
    await phone.close();
    return {
      lamp: devices.lamp,
      appConfig: app.config,
      productConfig: deviceConfig[lamp.productId],
      lampState: useDeviceStateStore.getState().deviceState.lamp,
    };
  }
});

type App = Awaited<ReturnType<typeof startApp>>;

/** Starts the parts of the app that store something. */
async function startApp() {
  vi.resetModules();
  const { startTestPhone } = await import('#/platform/testing/startTestPhone');
  const phone = await startTestPhone({ folder });
  const { store, restored } = await import('./store');
  const { persistDeviceStates } = await import('#/communication/connections/persistDeviceStates');
  await restored;
  await persistDeviceStates();
  return { phone, store };
}

const untilStored = (text: string) =>
  expect.poll(async () => Object.values(await readFolder()).join()).toContain(text);

/** Returns the contents of all files in the phone's folder, by their names. */
async function readFolder(): Promise<Record<string, string>> {
  const entries = await readdir(folder, { recursive: true, withFileTypes: true });
  const files = entries.filter((entry) => entry.isFile());
  const contents = files.map(async ({ parentPath, name }) => [
    name,
    await readFile(join(parentPath, name), 'utf8'),
  ]);
  return Object.fromEntries(await Promise.all(contents));
}
