import { mkdtemp, readdir, readFile, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, it, vi } from 'vitest';

vi.mock('#/platform/appState', () => ({ onAppStateChange: () => () => {} }));
vi.mock('./rootSaga', () => ({ rootSaga: function* () {} }));

let folder = '';
beforeAll(async () => {
  folder = await mkdtemp(join(tmpdir(), 'phone-'));
});
// Retries, because the phone may still be writing a file.
afterAll(() => rm(folder, { recursive: true, force: true, maxRetries: 5 }));

/** Restarts phone and app with the folder that the last run has left. */
async function start() {
  vi.resetModules();
  const { startTestPhone } = await import('#/platform/testing/startTestPhone');
  const phone = await startTestPhone({ folder });
  const { store, restored } = await import('./store');
  await restored;
  return { phone, store };
}

async function textsInFolder(): Promise<Record<string, string>> {
  const files = await readdir(folder, { recursive: true, withFileTypes: true });
  const texts = files
    .filter((file) => file.isFile())
    .map(async ({ parentPath, name }) => [name, await readFile(join(parentPath, name), 'utf8')]);
  return Object.fromEntries(await Promise.all(texts));
}

const untilStored = (text: string) =>
  vi.waitFor(async () => expect(Object.values(await textsInFolder()).join()).toContain(text));

it('restores everything, including the secrets, which are not in the plain stored state', async () => {
  const { phone, store } = await start();
  const lamp = { localDeviceId: 'a', productId: 'lamp', aesKey: 'secret-key', accessToken: 'secret-access' };
  const actions = {
    'account/setAccountToken': 'secret-token',
    'devices/addDevice': lamp,
    'wifi/setWifiCredentials': { ssid: 'home', password: 'secret-password' },
    'connections/setOnboardingMode': 'listening',
  };
  for (const [type, payload] of Object.entries(actions)) store.dispatch({ type, payload });
  const { connections, network, cloudQueries, ...stored } = store.getState();
  await untilStored('"ssid":"home"');
  await phone.close();

  const files = Object.entries(await textsInFolder());
  const [, entry] = files.find(([name]) => name.includes('persist_tovra')) ?? [];
  expect(JSON.parse(entry ?? '')).toMatchObject({
    wifi: { ssid: 'home' },
    devices: { a: { productId: 'lamp' } },
    _persist: { version: -1 },
  });
  expect(entry).not.toContain('secret');

  const next = await start();
  expect(next.store.getState()).toMatchObject(stored);
  expect(next.store.getState().connections).toEqual({ onboardingMode: 'idle' });
  await next.phone.close();
});

it('drops what devices and cloud will send again, after two failed runs in a row', async () => {
  const productId = '@tovra.lighting.rgb-cw-ww.e27';
  const lamp = { localDeviceId: 'b', productId, onboardingComplete: true };
  const config = { productId, error: true };
  const state = { status: 'on' };
  const runs = [
    { finds: [undefined, undefined, undefined], hasFailed: true },
    { finds: [lamp, config, state], hasFailed: false },
    { finds: [lamp, config, state], hasFailed: true },
    { finds: [lamp, config, state], hasFailed: true },
    { finds: [lamp, { productId, deviceTypeId: 'light' }, undefined], hasFailed: false },
  ];
  for (const [run, { finds, hasFailed }] of runs.entries()) {
    const { phone, store } = await start();
    const { persistDeviceStates } = await import('#/communication/connections/persistDeviceStates');
    const { useDeviceStateStore } = await import('#/communication/connections/deviceStateStore');
    const { noteFailedRun } = await import('#/core/failedRuns');
    await persistDeviceStates();
    const { devices, deviceConfig, app } = store.getState();
    const found = [devices.b, deviceConfig[productId], useDeviceStateStore.getState().deviceState.b];
    expect(app.config.version === 'odd', `run ${run}`).toBe(run > 0 && run < runs.length - 1);
    expect(found, `run ${run}`).toMatchObject(finds);

    store.dispatch({ type: 'devices/addDevice', payload: lamp });
    store.dispatch({ type: 'deviceConfig/addDeviceConfig', payload: config });
    store.dispatch({ type: 'app/setConfig', payload: { version: 'odd' } });
    useDeviceStateStore.getState().updateDeviceState({ localDeviceId: 'b', state });
    await untilStored('"error":true');
    await untilStored('"status":"on"');
    if (hasFailed) await noteFailedRun();
    await phone.close();
  }
});
