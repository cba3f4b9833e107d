import { afterAll, afterEach, beforeAll, expect, it, vi } from 'vitest';
import type { SimulatedDevice } from '../../simulated-home/devices/simulatedDevice';
import { firstGeneration, overBluetooth, startTestSetUp, type TestSetUp } from './testing/startTestSetUp';

let setUp: TestSetUp;
let home: TestSetUp['home'];
let app: TestSetUp['app'];

beforeAll(async () => {
  // The home is in another time zone, so devices only get this one if the app looks it up.
  vi.doMock('#/platform/timeZone', async (load) => ({
    ...(await load<object>()),
    getTimeZone: () => 'Europe/Lisbon',
  }));
  setUp = await startTestSetUp();
  ({ home, app } = setUp);
});
afterEach(() => setUp.cleanUp());
afterAll(() => setUp.close());

/** Returns the last message of this type that the device has received. */
const getLastMessage = (device: SimulatedDevice, type: string) =>
  device.journal.list(type).at(-1)?.body as Record<string, unknown>;

const requestSettings = () => app.cloudService.syncDataFromCloud(app.store.getState().account.accountToken);

it('sets up a lamp over its own Wi-Fi', async () => {
  const lamp = await setUp.findNewLamp(firstGeneration);
  await setUp.enterHomeNetwork();
  await setUp.untilStep('FINISHED');

  expect(app.connectionOf(lamp.deviceId)).toMatchObject({ type: 'local', status: 'connected' });
  await vi.waitFor(() => expect(setUp.recordOf(lamp)?.cloudDeviceId).toBeTruthy());
  expect(setUp.isInCloud(lamp)).toBe(true);
  await vi.waitFor(() => expect(getLastMessage(lamp, 'geo').timezone).toBe('WET0WEST,M3.5.0/1,M10.5.0'));
});

it('sets up a newer lamp over Bluetooth', async () => {
  const lamp = await setUp.findNewLamp(overBluetooth);
  await setUp.enterHomeNetwork();
  await setUp.untilStep('FINISHED');

  expect(app.connectionOf(lamp.deviceId)).toMatchObject({ type: 'local', status: 'connected' });
  expect(Object.keys(getLastMessage(lamp, 'pmr-data'))).toEqual([
    'backend_host',
    'backend_port',
    'access_token',
    'aes_key',
    'timezone',
  ]);
});

it('finds the nearer of two lamps first', async () => {
  app.phone.setNetwork({ hasBluetooth: false });
  await setUp.unpack('Far lamp', '1', { level: -75 });
  const near = await setUp.unpack('Near lamp', '1', { level: -60 });

  expect((await setUp.find()).name).toBe(near.name);
});

it('sends a lamp the name of its network as UTF-8 bytes', async () => {
  const lamp = await setUp.findNewLamp(firstGeneration);

  await setUp.enterNetwork('Gäste', 'for guests');

  await vi.waitFor(() => expect(getLastMessage(lamp, 'configure').ssid).toBe('47c3a4737465'));
});

it('reaches home and cloud again if the user leaves while the phone is on a device’s Wi-Fi', async () => {
  const kitchenLamp = home.device('Kitchen lamp');
  await setUp.findNewLamp(firstGeneration);
  await expect(requestSettings()).rejects.toThrow();

  setUp.leave();

  await vi.waitFor(requestSettings);
  await vi.waitFor(() =>
    expect(app.connectionOf(kitchenLamp.deviceId)).toMatchObject({ type: 'local', status: 'connected' }),
  );
  await app.connectionOf(kitchenLamp.deviceId)!.client!.send({ type: 'request', status: 'on' });
  await vi.waitFor(() => expect(kitchenLamp.state.status).toBe('on'));
});

it('refers owners of a pet fountain to its own app, with the cloud in reach again', async () => {
  app.phone.setNetwork({ hasBluetooth: false });
  await setUp.unpack('Fountain', '2', { productId: '@tovra.drinu' });
  await setUp.find();

  setUp.send({ type: 'NEXT' });

  await setUp.untilStep('UNSUPPORTED_DEVICE');
  await vi.waitFor(requestSettings);
});
