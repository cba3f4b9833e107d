import { readdir, readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { inspect } from 'node:util';
import { afterAll, afterEach, beforeAll, expect, it, vi } from 'vitest';
import type { OnboardingEvents } from '#/onboarding/onboardingEvents';
import type { OnboardingSteps } from '#/onboarding/onboardingSteps';
import type { OnboardingRun } from '#/onboarding/startOnboarding';
import { HOME_PASSWORD } from '../../simulated-home/air/air';
import type { SimulatedDevice } from '../../simulated-home/devices/simulatedDevice';
import { startTestHome, type TestHome } from '../../simulated-home/testing/startTestHome';
import { startTestApp, type TestApp } from './testing/startTestApp';

const LAMP = '@tovra.lighting.cw-ww.e27';

let home: TestHome;
let app: TestApp;
let startRun: () => OnboardingRun;
let run: OnboardingRun;

/** Whatever a log or trace was told. */
const heard: unknown[] = [];

beforeAll(async () => {
  home = await startTestHome();
  home.air.add({ ssid: 'Gäste', password: 'for guests', level: -55 });
  // A zone that a device is told only if it was looked up.
  vi.doMock('#/platform/timeZone', () => ({ getTimeZone: () => 'Europe/Lisbon' }));
  app = await startTestApp({ cloudUrl: home.cloud.url, homeUrl: home.controlUrl });
  await app.logIn(home.cloud.demoAccount);
  const { cloud, localRest } = app.connectDevices();

  const { openStorage } = await import('#/platform/storage');
  await openStorage('permissions').setItem('location', 'granted');
  const { onboardingTimes } = await import('#/onboarding/onboardingTimes');
  Object.assign(onboardingTimes, {
    beforeAttempt: 100,
    networkCheck: 100,
    networkStart: 500,
    serverPause: 300,
  });
  const { startOnboarding } = await import('#/onboarding/startOnboarding');
  startRun = () => startOnboarding({ ...cloud, ...localRest, showToast: (toast) => heard.push(toast) });

  const { logger } = await import('#/core/logging/logger');
  const { onTrace } = await import('#/core/logging/trace');
  const { setDebugMode } = await import('#/core/logging/log');
  for (const output of ['log', 'warn'] as const)
    vi.spyOn(console, output).mockImplementation((...parts) => heard.push(parts));
  logger.isDevMode = true;
  setDebugMode(true);
  onTrace((...trace) => heard.push(trace));
});
afterEach(() => run.end());
afterAll(async () => {
  await app.close();
  await home.close();
});

const unpack = (name: string, hardwareRevision: string, { productId = LAMP, level = -60 } = {}) =>
  home.unpack({ name, productId, hardwareRevision, firmwareVersion: 'V1.1.1.700', level });

const say = (event: OnboardingEvents) => run.actor.send(event);

/** As the screen does it: the run hears of the connections until it is there. */
const reach = (wanted: OnboardingSteps) =>
  vi.waitFor(() => {
    say({ type: 'UPDATE_CONNECTIONS', data: app.getConnections() });
    const { value, context } = run.actor.getSnapshot();
    expect(value, context.error?.message).toBe(wanted);
  }, 40_000);

/** From the first search to the found device. */
async function find(): Promise<SimulatedDevice> {
  run = startRun();
  say({ type: 'NEXT' });
  await reach('DISPLAY_DEVICE_INFO');
  return home.device(run.actor.getSnapshot().context.device.unit_id);
}

function enterNetwork(ssid: string, password: string): void {
  say({ type: 'NEXT' });
  say({ type: 'ENTER_SSID', data: ssid });
  say({ type: 'ENTER_PASSWORD', data: password });
  say({ type: 'SUBMIT' });
}
const goHome = () => enterNetwork('Home', HOME_PASSWORD);

const lastWordTo = (device: SimulatedDevice, what: string) =>
  device.journal.list(what).at(-1)?.body as Record<string, unknown>;
const recordOf = ({ deviceId }: SimulatedDevice) => app.store.getState().devices[deviceId];

it('takes the nearest of two lamps home over its own Wi-Fi', async () => {
  app.phone.setNetwork({ hasBluetooth: false });
  const far = await unpack('Far', '1', { level: -75 });
  const near = await unpack('Near', '1');
  expect(await find()).toBe(near);
  goHome();
  await reach('FINISHED');
  expect(app.connectionOf(near.deviceId)).toMatchObject({ type: 'local', status: 'connected' });
  await vi.waitFor(() => expect(lastWordTo(near, 'geo').timezone).toBe('WET0WEST,M3.5.0/1,M10.5.0'));
  await vi.waitFor(() => expect(recordOf(near)?.cloudDeviceId).toBeTruthy());
  expect(home.cloud.data.value.devices).toContainEqual(expect.objectContaining({ deviceId: near.deviceId }));
  run.end();

  expect(await find()).toBe(far);
  enterNetwork('Gäste', 'for guests');
  await vi.waitFor(() => expect(lastWordTo(far, 'configure').ssid).toBe('47c3a4737465'));
});

it('brings a newer lamp home over Bluetooth within 15 seconds', async () => {
  app.phone.setNetwork({ hasBluetooth: true });
  const lamp = await unpack('Newer', '3');
  expect(await find()).toBe(lamp);
  const start = Date.now();
  goHome();
  await vi.waitFor(() => expect(app.connectionOf(lamp.deviceId)?.status).toBe('connected'));
  expect(Date.now() - start).toBeLessThan(15_000);
  await reach('FINISHED');
  expect(Object.keys(lastWordTo(lamp, 'pmr-data'))).toEqual([
    'backend_host',
    'backend_port',
    'access_token',
    'aes_key',
    'timezone',
  ]);
  expect(app.connectionOf(lamp.deviceId)?.type).toBe('local');
});

it.each([
  ['over its own Wi-Fi', '2', false],
  ['over Bluetooth', '3', true],
])('sets a lamp up %s that lost its power after it was found', async (way, revision, hasBluetooth) => {
  app.phone.setNetwork({ hasBluetooth });
  const lamp = await unpack(`Shaky ${way}`, revision);
  expect(await find()).toBe(lamp);
  const { aesKey } = run.actor.getSnapshot().context;
  await lamp.unplug();
  goHome();
  await reach('ERROR');
  await lamp.plugIn();
  say({ type: 'RETRY' });
  await reach('DISPLAY_DEVICE_INFO');
  goHome();
  await reach('FINISHED');
  expect(recordOf(lamp)?.aesKey).toBe(lamp.record.aesKey);
  expect(lamp.record.aesKey).not.toBe(aesKey);
});

const askCloud = () => app.cloudService.syncDataFromCloud(app.store.getState().account.accountToken);

it('gives the home and the cloud back to a user who leaves while the phone is with a device', async () => {
  app.phone.setNetwork({ hasBluetooth: false });
  await unpack('Left', '1');
  await find();
  await expect(askCloud()).rejects.toThrow();
  run.end();
  const kitchen = home.device('Kitchen lamp');
  await vi.waitFor(askCloud);
  await vi.waitFor(() =>
    expect(app.connectionOf(kitchen.deviceId)).toMatchObject({ type: 'local', status: 'connected' }),
  );
  await app.connectionOf(kitchen.deviceId)!.client!.send({ type: 'request', status: 'on' });
  await vi.waitFor(() => expect(kitchen.state.status).toBe('on'));
});

it('leads the owner of a pet fountain to its own app, with the cloud within reach', async () => {
  await unpack('Fountain', '2', { productId: '@tovra.drinu', level: -30 });
  await find();
  say({ type: 'NEXT' });
  await reach('UNSUPPORTED_DEVICE');
  await vi.waitFor(askCloud);
});

it('has told no log and no plain file a secret', async () => {
  const { folder } = app.phone;
  const files = await readdir(folder, { recursive: true, withFileTypes: true });
  const stored = await Promise.all(
    files
      .filter((file) => file.isFile() && !file.parentPath.endsWith('secrets'))
      .map(({ parentPath, name }) => readFile(join(parentPath, name), 'utf8')),
  );
  const told = inspect(heard, { depth: 20, maxArrayLength: null, maxStringLength: null }) + stored.join();
  const keys = ['Near', 'Newer', 'Shaky over Bluetooth'].flatMap((name) => {
    const { aesKey, accessToken } = home.device(name).record;
    return [aesKey, accessToken];
  });
  const sentPassword = Buffer.from(HOME_PASSWORD).toString('hex');
  const isTold = (text: string) => told.includes(text);
  expect(
    ['Entering Step: FINISHED', HOME_PASSWORD, sentPassword, 'for guests', ...keys].filter(isTold),
  ).toEqual(['Entering Step: FINISHED']);
});
