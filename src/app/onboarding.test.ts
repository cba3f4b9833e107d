import { readdir, readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { inspect } from 'node:util';
import { afterAll, afterEach, beforeAll, expect, it, vi } from 'vitest';
import type { SimulatedDevice } from '../../simulated-home/devices/simulatedDevice';
import { HOME_PASSWORD } from '../../simulated-home/wireless/wifiNetworks';
import { startTestSetUp, type TestSetUp } from './testing/startTestSetUp';

let setUp: TestSetUp;
let home: TestSetUp['home'];
let app: TestSetUp['app'];

/** Everything that was logged, traced or shown as a toast. */
const outputs: unknown[] = [];

beforeAll(async () => {
  // Devices only get this time zone if the app looks it up.
  vi.doMock('#/platform/timeZone', async (load) => ({
    ...(await load<object>()),
    getTimeZone: () => 'Europe/Lisbon',
  }));
  setUp = await startTestSetUp({ showToast: (toast) => outputs.push(toast) });
  ({ home, app } = setUp);

  const { logger } = await import('#/core/logging/logger');
  const { onTrace } = await import('#/core/logging/trace');
  const { setDebugMode } = await import('#/core/logging/log');
  for (const output of ['log', 'warn'] as const)
    vi.spyOn(console, output).mockImplementation((...parts) => outputs.push(parts));
  logger.isDevMode = true;
  setDebugMode(true);
  onTrace((...trace) => outputs.push(trace));
});
afterEach(() => setUp.cleanUp());
afterAll(() => setUp.close());

const getLastMessage = (device: SimulatedDevice, what: string) =>
  device.journal.list(what).at(-1)?.body as Record<string, unknown>;

it('sets up the nearer of two lamps over its own Wi-Fi', async () => {
  app.phone.setNetwork({ hasBluetooth: false });
  const far = await setUp.unpack('Far', '1', { level: -75 });
  const near = await setUp.unpack('Near', '1');
  expect(await setUp.find()).toBe(near);
  await setUp.enterHomeNetwork();
  await setUp.untilStep('FINISHED');
  expect(app.connectionOf(near.deviceId)).toMatchObject({ type: 'local', status: 'connected' });
  await vi.waitFor(() => expect(getLastMessage(near, 'geo').timezone).toBe('WET0WEST,M3.5.0/1,M10.5.0'));
  await vi.waitFor(() => expect(setUp.recordOf(near)?.cloudDeviceId).toBeTruthy());
  expect(home.cloud.data.value.devices).toContainEqual(expect.objectContaining({ deviceId: near.deviceId }));
  setUp.leave();

  expect(await setUp.find()).toBe(far);
  await setUp.enterNetwork('Gäste', 'for guests');
  await vi.waitFor(() => expect(getLastMessage(far, 'configure').ssid).toBe('47c3a4737465'));
});

it('sets up a newer lamp over Bluetooth', async () => {
  app.phone.setNetwork({ hasBluetooth: true });
  const lamp = await setUp.unpack('Newer', '3');
  expect(await setUp.find()).toBe(lamp);
  await setUp.enterHomeNetwork();
  await vi.waitFor(() => expect(app.connectionOf(lamp.deviceId)?.status).toBe('connected'));
  await setUp.untilStep('FINISHED');
  expect(Object.keys(getLastMessage(lamp, 'pmr-data'))).toEqual([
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
])('sets up a lamp %s that lost power after it was found', async (way, revision, hasBluetooth) => {
  app.phone.setNetwork({ hasBluetooth });
  const lamp = await setUp.unpack(`Shaky ${way}`, revision);
  expect(await setUp.find()).toBe(lamp);
  const { aesKey } = setUp.getContext();
  await lamp.unplug();
  await setUp.enterHomeNetwork();
  await setUp.untilStep('ERROR');
  await lamp.plugIn();
  setUp.send({ type: 'RETRY' });
  await setUp.untilStep('DISPLAY_DEVICE_INFO');
  await setUp.enterHomeNetwork();
  await setUp.untilStep('FINISHED');
  expect(setUp.recordOf(lamp)?.aesKey).toBe(lamp.record.aesKey);
  expect(lamp.record.aesKey).not.toBe(aesKey);
});

const requestSettings = () => app.cloudService.syncDataFromCloud(app.store.getState().account.accountToken);

it('reaches home and cloud again if the user leaves while the phone is on a device’s Wi-Fi', async () => {
  app.phone.setNetwork({ hasBluetooth: false });
  await setUp.unpack('Left', '1');
  await setUp.find();
  await expect(requestSettings()).rejects.toThrow();
  setUp.leave();
  const kitchen = home.device('Kitchen lamp');
  await vi.waitFor(requestSettings);
  await vi.waitFor(() =>
    expect(app.connectionOf(kitchen.deviceId)).toMatchObject({ type: 'local', status: 'connected' }),
  );
  await app.connectionOf(kitchen.deviceId)!.client!.send({ type: 'request', status: 'on' });
  await vi.waitFor(() => expect(kitchen.state.status).toBe('on'));
});

it('refers owners of a pet fountain to its own app, with the cloud in reach again', async () => {
  await setUp.unpack('Fountain', '2', { productId: '@tovra.drinu', level: -30 });
  await setUp.find();
  setUp.send({ type: 'NEXT' });
  await setUp.untilStep('UNSUPPORTED_DEVICE');
  await vi.waitFor(requestSettings);
});

it('writes no secrets to logs and plain files', async () => {
  const { folder } = app.phone;
  // Retries, because a file that is being written may be renamed at this moment.
  const stored = await vi.waitFor(async () => {
    const files = await readdir(folder, { recursive: true, withFileTypes: true });
    return Promise.all(
      files
        .filter((file) => file.isFile() && !file.parentPath.endsWith('secrets'))
        .map(({ parentPath, name }) => readFile(join(parentPath, name), 'utf8')),
    );
  });
  const written =
    inspect(outputs, { depth: 20, maxArrayLength: null, maxStringLength: null }) + stored.join();
  const keys = ['Near', 'Newer', 'Shaky over Bluetooth'].flatMap((name) => {
    const { aesKey, accessToken } = home.device(name).record;
    return [aesKey, accessToken];
  });
  const sentPassword = Buffer.from(HOME_PASSWORD).toString('hex');
  const isWritten = (text: string) => written.includes(text);
  expect(
    ['Entering Step: FINISHED', HOME_PASSWORD, sentPassword, 'for guests', ...keys].filter(isWritten),
  ).toEqual(['Entering Step: FINISHED']);
});
