import { readdir, readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { inspect } from 'node:util';
import { afterAll, afterEach, beforeAll, expect, it, vi } from 'vitest';
import { HOME_PASSWORD } from '../../simulated-home/air/air';
import type { SimulatedDevice } from '../../simulated-home/devices/simulatedDevice';
import { startTestSetUp, type TestSetUp } from './testing/startTestSetUp';

let setUp: TestSetUp;
let home: TestSetUp['home'];
let app: TestSetUp['app'];

/** Whatever a log or trace was told. */
const heard: unknown[] = [];

beforeAll(async () => {
  // A zone that a device is told only if it was looked up.
  vi.doMock('#/platform/timeZone', async (load) => ({
    ...(await load<object>()),
    getTimeZone: () => 'Europe/Lisbon',
  }));
  setUp = await startTestSetUp({ showToast: (toast) => heard.push(toast) });
  ({ home, app } = setUp);

  const { logger } = await import('#/core/logging/logger');
  const { onTrace } = await import('#/core/logging/trace');
  const { setDebugMode } = await import('#/core/logging/log');
  for (const output of ['log', 'warn'] as const)
    vi.spyOn(console, output).mockImplementation((...parts) => heard.push(parts));
  logger.isDevMode = true;
  setDebugMode(true);
  onTrace((...trace) => heard.push(trace));
});
afterEach(() => setUp.tidy());
afterAll(() => setUp.close());

const lastWordTo = (device: SimulatedDevice, what: string) =>
  device.journal.list(what).at(-1)?.body as Record<string, unknown>;

it('takes the nearest of two lamps home over its own Wi-Fi', async () => {
  app.phone.setNetwork({ hasBluetooth: false });
  const far = await setUp.unpack('Far', '1', { level: -75 });
  const near = await setUp.unpack('Near', '1');
  expect(await setUp.find()).toBe(near);
  await setUp.goHome();
  await setUp.reach('FINISHED');
  expect(app.connectionOf(near.deviceId)).toMatchObject({ type: 'local', status: 'connected' });
  await vi.waitFor(() => expect(lastWordTo(near, 'geo').timezone).toBe('WET0WEST,M3.5.0/1,M10.5.0'));
  await vi.waitFor(() => expect(setUp.recordOf(near)?.cloudDeviceId).toBeTruthy());
  expect(home.cloud.data.value.devices).toContainEqual(expect.objectContaining({ deviceId: near.deviceId }));
  setUp.leave();

  expect(await setUp.find()).toBe(far);
  await setUp.enterNetwork('Gäste', 'for guests');
  await vi.waitFor(() => expect(lastWordTo(far, 'configure').ssid).toBe('47c3a4737465'));
});

it('brings a newer lamp home over Bluetooth', async () => {
  app.phone.setNetwork({ hasBluetooth: true });
  const lamp = await setUp.unpack('Newer', '3');
  expect(await setUp.find()).toBe(lamp);
  await setUp.goHome();
  await vi.waitFor(() => expect(app.connectionOf(lamp.deviceId)?.status).toBe('connected'));
  await setUp.reach('FINISHED');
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
  const lamp = await setUp.unpack(`Shaky ${way}`, revision);
  expect(await setUp.find()).toBe(lamp);
  const { aesKey } = setUp.known();
  await lamp.unplug();
  await setUp.goHome();
  await setUp.reach('ERROR');
  await lamp.plugIn();
  setUp.say({ type: 'RETRY' });
  await setUp.reach('DISPLAY_DEVICE_INFO');
  await setUp.goHome();
  await setUp.reach('FINISHED');
  expect(setUp.recordOf(lamp)?.aesKey).toBe(lamp.record.aesKey);
  expect(lamp.record.aesKey).not.toBe(aesKey);
});

const askCloud = () => app.cloudService.syncDataFromCloud(app.store.getState().account.accountToken);

it('gives the home and the cloud back to a user who leaves while the phone is with a device', async () => {
  app.phone.setNetwork({ hasBluetooth: false });
  await setUp.unpack('Left', '1');
  await setUp.find();
  await expect(askCloud()).rejects.toThrow();
  setUp.leave();
  const kitchen = home.device('Kitchen lamp');
  await vi.waitFor(askCloud);
  await vi.waitFor(() =>
    expect(app.connectionOf(kitchen.deviceId)).toMatchObject({ type: 'local', status: 'connected' }),
  );
  await app.connectionOf(kitchen.deviceId)!.client!.send({ type: 'request', status: 'on' });
  await vi.waitFor(() => expect(kitchen.state.status).toBe('on'));
});

it('leads the owner of a pet fountain to its own app, with the cloud within reach', async () => {
  await setUp.unpack('Fountain', '2', { productId: '@tovra.drinu', level: -30 });
  await setUp.find();
  setUp.say({ type: 'NEXT' });
  await setUp.reach('UNSUPPORTED_DEVICE');
  await vi.waitFor(askCloud);
});

it('has told no log and no plain file a secret', async () => {
  const { folder } = app.phone;
  // A file that is being written may get its name at this moment.
  const stored = await vi.waitFor(async () => {
    const files = await readdir(folder, { recursive: true, withFileTypes: true });
    return Promise.all(
      files
        .filter((file) => file.isFile() && !file.parentPath.endsWith('secrets'))
        .map(({ parentPath, name }) => readFile(join(parentPath, name), 'utf8')),
    );
  });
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
