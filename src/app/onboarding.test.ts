import { afterAll, afterEach, beforeAll, expect, it, vi } from 'vitest';
import { bluetoothLamp, firstGenerationLamp, startTestSetUp, type TestSetUp } from './testing/startTestSetUp';

// A new lamp gets the home network's password over Bluetooth. A first-generation lamp only has its own Wi-Fi.

let setUp: TestSetUp;
let home: TestSetUp['home'];
let app: TestSetUp['app'];

beforeAll(async () => {
  vi.doMock('#/platform/timeZone', async (load) => ({
    ...(await load<object>()),
    getTimeZone: () => 'Europe/Lisbon',
  }));
  setUp = await startTestSetUp();
  ({ home, app } = setUp);
});
afterEach(() => setUp.cleanUp());
afterAll(() => setUp.close());

/** Without Bluetooth, the app looks for the Wi-Fi networks of new devices. */
const turnOffBluetooth = () => app.phone.setNetwork({ hasBluetooth: false });

/** Rejects if the phone can't reach the cloud, as in the Wi-Fi of a new device. */
const reachCloud = () => app.cloudService.syncDataFromCloud(app.store.getState().account.accountToken);

it.each([
  ['a first-generation lamp', firstGenerationLamp],
  ['a lamp with Bluetooth', bluetoothLamp],
])('after its setup, %s is connected at home and registered in the cloud', async (_, kind) => {
  const lamp = await setUp.findNewLamp(kind);
  await setUp.finish();

  expect(app.connectionOf(lamp.deviceId)).toMatchObject({ type: 'local', status: 'connected' });
  await vi.waitFor(() => expect(setUp.recordOf(lamp)?.cloudDeviceId).toBeTruthy());
  expect(setUp.isInCloud(lamp)).toBe(true);
});

it('a new lamp gets the phone’s time zone', async () => {
  const LISBON = 'WET0WEST,M3.5.0/1,M10.5.0'; // the phone's time zone, as devices write it
  const lamp = await setUp.findNewLamp(firstGenerationLamp);
  await setUp.finish();

  await vi.waitFor(() => expect(lamp.journal.list('geo').at(-1)?.body).toMatchObject({ timezone: LISBON }));
});

it('a new lamp can join a network whose name contains an umlaut', async () => {
  const lamp = await setUp.findNewLamp(firstGenerationLamp);

  await setUp.enterNetwork('Gäste', 'for guests');

  await setUp.untilStep('finished');
  expect(lamp.record.ssid).toBe('Gäste');
});

it('the app finds the nearer of two new lamps first', async () => {
  turnOffBluetooth();
  await setUp.unpack('Far lamp', firstGenerationLamp.hardwareRevision, { level: -75 });
  const nearLamp = await setUp.unpack('Near lamp', firstGenerationLamp.hardwareRevision, { level: -60 });

  const foundLamp = await setUp.find();

  expect(foundLamp.name).toBe(nearLamp.name);
});

it('after the user has left a setup, the app reaches home and cloud again', async () => {
  const kitchenLamp = home.device('Kitchen lamp');
  await setUp.findNewLamp(firstGenerationLamp);
  await expect(reachCloud()).rejects.toThrow(); // the phone is in the new lamp's Wi-Fi

  setUp.leave();

  await vi.waitFor(reachCloud);
  await vi.waitFor(() =>
    expect(app.connectionOf(kitchenLamp.deviceId)).toMatchObject({ type: 'local', status: 'connected' }),
  );
  await app.connectionOf(kitchenLamp.deviceId)!.client!.send({ type: 'request', status: 'on' });
  await vi.waitFor(() => expect(kitchenLamp.state.status).toBe('on'));
});

it('a pet fountain is refused, because it needs another app', async () => {
  turnOffBluetooth();
  const hardwareRevision = '2';
  await setUp.unpack('Fountain', hardwareRevision, { productId: '@tovra.drinu' });
  await setUp.find();

  setUp.tapNext();

  await setUp.untilStep('unsupported device');
  await vi.waitFor(reachCloud); // the phone has left the fountain's Wi-Fi
});
