import { afterAll, afterEach, beforeAll, expect, it, vi } from 'vitest';
import {
  firstGeneration,
  overBluetooth,
  overOwnWifi,
  startTestSetUp,
  type TestSetUp,
} from './testing/startTestSetUp';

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

it.each([
  ['a first-generation lamp', firstGeneration],
  ['a lamp with Bluetooth', overBluetooth],
])('after its setup, %s is connected at home and registered in the cloud', async (_, way) => {
  const lamp = await setUp.findNewLamp(way);
  await setUp.finish();

  expect(app.connectionOf(lamp.deviceId)).toMatchObject({ type: 'local', status: 'connected' });
  await vi.waitFor(() => expect(setUp.recordOf(lamp)?.cloudDeviceId).toBeTruthy());
  expect(setUp.isInCloud(lamp)).toBe(true);
});

it('a new lamp gets the phone’s time zone', async () => {
  // The phone is in the time zone "Europe/Lisbon", and the home in another one.
  const LISBON = 'WET0WEST,M3.5.0/1,M10.5.0'; // as devices write it
  const lamp = await setUp.findNewLamp(firstGeneration);
  await setUp.finish();

  // The app sends the time zone in a message of the type "geo".
  await vi.waitFor(() => expect(lamp.journal.list('geo').at(-1)?.body).toMatchObject({ timezone: LISBON }));
});

it('a new lamp can join a network whose name contains an umlaut', async () => {
  const lamp = await setUp.findNewLamp(firstGeneration);
  const password = 'for guests';
  await setUp.enterNetwork('Gäste', password); // another network of the test home

  await setUp.untilStep('finished');
  expect(lamp.record.ssid).toBe('Gäste');
});

it('the app finds the nearer of two new lamps first', async () => {
  app.phone.setNetwork({ hasBluetooth: false }); // so the app compares the signals of their Wi-Fi
  const { hardwareRevision } = firstGeneration;
  await setUp.unpack('Far lamp', hardwareRevision, { level: -75 });
  const near = await setUp.unpack('Near lamp', hardwareRevision, { level: -60 });

  expect((await setUp.find()).name).toBe(near.name);
});

it('after the user has left a setup, the app reaches home and cloud again', async () => {
  const kitchenLamp = home.device('Kitchen lamp');
  await setUp.findNewLamp(firstGeneration);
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
  app.phone.setNetwork({ hasBluetooth: false }); // so the app looks for the fountain's Wi-Fi
  await setUp.unpack('Fountain', overOwnWifi.hardwareRevision, { productId: '@tovra.drinu' });
  await setUp.find();

  setUp.tapNext();

  await setUp.untilStep('unsupported device');
  await vi.waitFor(reachCloud); // the phone has left the fountain's Wi-Fi
});

/** Rejects if the phone can't reach the cloud, as in the Wi-Fi of a new device. */
const reachCloud = () => app.cloudService.syncDataFromCloud(app.store.getState().account.accountToken);
