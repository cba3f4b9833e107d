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

vi.mock('#/platform/appState', () => ({ onAppStateChange: () => () => {} }));
vi.mock('./rootSaga', () => ({ rootSaga: function* () {} }));

/** The phone's folder. Each start of the app continues with what the last one has left there. */
let folder = '';
beforeEach(async () => {
  folder = await mkdtemp(join(tmpdir(), 'phone-'));
});
// Retries, because the phone may still be writing a file.
afterEach(() => rm(folder, { recursive: true, force: true, maxRetries: 5 }));

describe('the stored state', () => {
  it('is restored, including the secrets', async () => {
    const { phone, store } = await startApp();
    await storeSecrets(store);
    const { connections, network, cloudQueries, ...stored } = store.getState();
    expect(connections).toEqual({ onboardingMode: 'listening' });
    await phone.close();

    const restarted = await startApp();

    expect(restarted.store.getState()).toMatchObject(stored);
    expect(restarted.store.getState().connections).toEqual({ onboardingMode: 'idle' });
    await restarted.phone.close();
  });

  it('contains no secrets in plain text', async () => {
    const { phone, store } = await startApp();
    await storeSecrets(store);
    await phone.close();

    const files = Object.entries(await readFolder());
    const [, state] = files.find(([name]) => name.includes('persist_tovra')) ?? [];
    expect(JSON.parse(state ?? '')).toMatchObject({
      wifi: { ssid: 'home' },
      devices: { lamp: { productId: '@tovra.lighting.rgb-cw-ww.e27' } },
      _persist: { version: -1 },
    });
    expect(state).not.toContain('secret');
  });

  async function storeSecrets({ dispatch }: App['store']) {
    dispatch(accountActions.setAccountToken('secret-token'));
    dispatch(
      deviceActions.addDevice(
        createColourLamp('lamp', { aesKey: 'secret-key', accessToken: 'secret-access' }),
      ),
    );
    dispatch(wifiActions.setWifiCredentials({ ssid: 'home', password: 'secret-password' }));
    dispatch(connectionActions.setOnboardingMode('listening'));
    await untilStored('"ssid":"home"');
  }
});

describe('after failed runs', () => {
  const lamp = createColourLamp('lamp', { onboardingComplete: true });
  /** Data that devices and the cloud will send again. */
  const cached = {
    appConfig: { version: 'cached' },
    productConfig: { productId: lamp.productId, error: true as const },
    lampState: { status: 'on' },
  };

  it('keeps everything if the run in between has not failed', async () => {
    await runApp({ fails: true });
    expect(await runApp({ fails: false })).toMatchObject({ lamp, ...cached });
    await runApp({ fails: true });

    expect(await runApp({ fails: false })).toMatchObject({ lamp, ...cached });
  });

  it('drops cached data, but no devices, if two runs in a row have failed', async () => {
    await runApp({ fails: true });
    await runApp({ fails: true });

    const found = await runApp({ fails: false });

    expect(found).toMatchObject({
      lamp,
      productConfig: { productId: lamp.productId, deviceTypeId: 'light' },
      lampState: undefined,
    });
    expect(found.appConfig).not.toMatchObject(cached.appConfig);
  });

  /** Starts the app, stores a lamp and cached data, and closes the app. Returns what it found at its start. */
  async function runApp({ fails }: { fails: boolean }) {
    const { phone, store } = await startApp();
    const { persistDeviceStates } = await import('#/communication/connections/persistDeviceStates');
    const { useDeviceStateStore } = await import('#/communication/connections/deviceStateStore');
    const { noteFailedRun } = await import('#/core/failedRuns');
    const { deviceConfigActions } = await import('#/devices/products/deviceConfigSlice');
    await persistDeviceStates();
    const { devices, deviceConfig, app } = store.getState();
    const { deviceState, updateDeviceState } = useDeviceStateStore.getState();
    const found = {
      lamp: devices.lamp,
      appConfig: app.config,
      productConfig: deviceConfig[lamp.productId],
      lampState: deviceState.lamp,
    };

    store.dispatch(deviceActions.addDevice(lamp));
    store.dispatch(deviceConfigActions.addDeviceConfig(cached.productConfig));
    store.dispatch(appActions.setConfig(cached.appConfig as never));
    updateDeviceState({ localDeviceId: 'lamp', state: cached.lampState });
    await untilStored('"error":true');
    await untilStored('"status":"on"');
    if (fails) await noteFailedRun();
    await phone.close();
    return found;
  }
});

type App = Awaited<ReturnType<typeof startApp>>;

async function startApp() {
  vi.resetModules();
  const { startTestPhone } = await import('#/platform/testing/startTestPhone');
  const phone = await startTestPhone({ folder });
  const { store, restored } = await import('./store');
  await restored;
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
