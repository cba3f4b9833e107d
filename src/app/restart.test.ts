import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { accountActions } from '#/core/account/accountSlice';
import { appActions } from '#/core/appSlice';
import { connectionActions } from '#/devices/connectionsSlice';
import { deviceActions } from '#/devices/devicesSlice';
import { deviceConfigActions } from '#/devices/products/deviceConfigSlice';
import { createColourLamp } from '#/devices/testing/records';
import { wifiActions } from '#/devices/wifiSlice';
import { readStoredFiles } from './testing/readStoredFiles';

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
    const stored = withoutTemporaryParts(app.store.getState());
    await app.phone.close();

    const restarted = await startApp();

    expect(restarted.store.getState()).toMatchObject(stored);
    await restarted.phone.close();
  });

  it('is stored in a file that contains none of the secrets', async () => {
    const app = await startApp();
    await storeSecrets(app);
    await app.phone.close();

    const state = await readStateFile();
    expect(JSON.parse(state)).toMatchObject({
      wifi: { ssid: 'home' },
      devices: { lamp: { productId: '@tovra.lighting.rgb-cw-ww.e27' } },
      _persist: { version: -1 }, // the file's format, by which other versions of the app know how to read it
    });
    expect(state).not.toContain('secret');
  });

  /** Returns the state without the three parts that are never stored. */
  function withoutTemporaryParts({ connections, network, cloudQueries, ...stored }: State) {
    return stored;
  }

  async function storeSecrets({ store: { dispatch } }: App) {
    const keys = { aesKey: 'secret-key', accessToken: 'secret-access' };
    dispatch(accountActions.setAccountToken('secret-token'));
    dispatch(deviceActions.addDevice(createColourLamp('lamp', keys)));
    dispatch(wifiActions.setWifiCredentials({ ssid: 'home', password: 'secret-password' }));
    await untilStored('"ssid":"home"');
  }

  async function readStateFile(): Promise<string> {
    const files = await readStoredFiles(folder);
    // The app stores its state as "persist:tovra". In the file's name, the colon is an underscore.
    const path = Object.keys(files).find((path) => path.includes('persist_tovra'));
    return files[path ?? ''] ?? '';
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

// If the app crashes twice in a row, the cause may be stored data. So the next run drops the cache, which is everything
// that devices and the cloud will send again.
describe('stored data', () => {
  const lamp = createColourLamp('lamp', { onboardingComplete: true });
  /** Some cached values, each with only the field by which the tests recognise it. */
  const cache = {
    appConfig: { version: 'cached' },
    productConfig: { productId: lamp.productId, deviceTypeId: 'cached' },
    lampState: { status: 'on' },
  };

  beforeEach(async () => {
    const app = await startApp();
    await storeLampAndCache(app);
    await app.phone.close();
  });

  it('is kept completely if the app runs without a crash between two crashes', async () => {
    await runWithCrash();
    const dataAfterFirstCrash = await runWithoutCrash();
    await runWithCrash();
    const dataAfterSecondCrash = await runWithoutCrash();

    expect(dataAfterFirstCrash).toMatchObject({ lamp, ...cache });
    expect(dataAfterSecondCrash).toMatchObject({ lamp, ...cache });
  });

  it('is reduced to what cannot be received again if the app crashes twice in a row', async () => {
    await runWithCrash();
    await runWithCrash();

    const data = await runWithoutCrash();
    const builtInConfig = { productId: lamp.productId, deviceTypeId: 'light' }; // comes with the app
    expect(data).toMatchObject({ lamp, productConfig: builtInConfig, lampState: undefined });
    expect(data.appConfig).not.toMatchObject(cache.appConfig);
  });

  async function storeLampAndCache({ store: { dispatch }, useDeviceStateStore }: App) {
    dispatch(deviceActions.addDevice(lamp));
    dispatch(deviceConfigActions.addDeviceConfig(cache.productConfig as never));
    dispatch(appActions.setConfig(cache.appConfig as never));
    useDeviceStateStore.getState().updateDeviceState({ localDeviceId: 'lamp', state: cache.lampState });
    await untilStored('"deviceTypeId":"cached"');
    await untilStored('"status":"on"');
  }

  /** Starts the app, which then crashes and shows its error page. */
  async function runWithCrash() {
    const { phone, noteFailedRun } = await startApp();
    await noteFailedRun();
    await phone.close();
  }

  /** Starts and closes the app. Returns the data that it had after the start. */
  async function runWithoutCrash() {
    const { phone, store, useDeviceStateStore } = await startApp();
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
type State = ReturnType<App['store']['getState']>;

/** Starts the parts of the app that store something. Their code is loaded again, so it remembers no earlier run. */
async function startApp() {
  vi.resetModules();
  // The phone comes first, because the other modules already read its files while they are being loaded.
  const { startTestPhone } = await import('#/platform/testing/startTestPhone');
  const phone = await startTestPhone({ folder });
  const { store, restored } = await import('./store');
  const { persistDeviceStates } = await import('#/communication/connections/persistDeviceStates');
  const { useDeviceStateStore } = await import('#/communication/connections/deviceStateStore');
  const { noteFailedRun } = await import('#/core/failedRuns');
  await restored;
  await persistDeviceStates();
  return { phone, store, useDeviceStateStore, noteFailedRun };
}

const untilStored = (text: string) =>
  expect.poll(async () => Object.values(await readStoredFiles(folder)).join()).toContain(text);
