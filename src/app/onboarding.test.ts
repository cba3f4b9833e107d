/*
 * Sets up new lamps, and one unsupported device, with an app that runs in a simulated home. Most
 * tests unpack a device, let the app find it and finish or leave the setup, then check the device,
 * the app's record or the cloud. They share one setup environment, which is cleaned up after each
 * test.
 */
import { afterEach, beforeAll, expect, it, vi } from 'vitest';
import { home } from './testing/phonesAtHome';
import {
  bluetoothLamp,
  firstGenerationLamp,
  setUp,
  startSetUpAtHome,
  wifiLamp,
} from './testing/startSetUpAtHome';

beforeAll(async () => {
  // Unlike `vi.mock`, `vi.doMock` isn't hoisted and affects only later imports, so it has to come
  // before the start of the setup environment.
  vi.doMock('#/platform/timeZone', async (load) => ({
    ...(await load<object>()),
    getTimeZone: () => 'Europe/Lisbon',
  }));
  return startSetUpAtHome();
});
afterEach(() => setUp.cleanUp());

it.each([
  ['a first-generation lamp', firstGenerationLamp],
  ['a lamp with Bluetooth', bluetoothLamp],
])('after its setup, %s is connected at home and registered in the cloud', async (_, kind) => {
  const lamp = await setUp.findNewLamp(kind);
  await setUp.finish();

  const link = setUp.app.connectionOf(lamp.deviceId);
  expect(link).toMatchObject({ type: 'local', status: 'connected' });
  // Registration may still be under way when the setup has finished, so this waits for the cloud's
  // id before looking in the cloud.
  await vi.waitFor(() => expect(setUp.recordOf(lamp)?.cloudDeviceId).toBeTruthy());
  expect(setUp.isInCloud(lamp)).toBe(true);
});

it('a new lamp gets the phone’s time zone', async () => {
  const lamp = await setUp.findNewLamp(firstGenerationLamp);
  await setUp.finish();

  const LISBON = 'WET0WEST,M3.5.0/1,M10.5.0'; // as devices write it
  await vi.waitFor(() => expect(lamp.journal.list('geo').at(-1)?.body).toMatchObject({ timezone: LISBON }));
  // The app needs the name as well, because it may be in another time zone later.
  expect(setUp.recordOf(lamp)).toMatchObject({ timezone: LISBON, timeZoneName: 'Europe/Lisbon' });
});

it('a new lamp can join a network whose name contains an umlaut', async () => {
  const lamp = await setUp.findNewLamp(firstGenerationLamp);
  // The name has five letters but takes six bytes in UTF-8, so mixing up the two lengths would
  // damage it.
  await setUp.finish('Gäste', 'for guests');

  expect(lamp.record.ssid).toBe('Gäste');
});

it('the app finds the nearer of two new lamps first', async () => {
  setUp.app.setNetwork({ hasBluetooth: false });
  // The far lamp is unpacked first, so finding the near one can't be due to the order. A level of
  // -60 is a stronger signal than -75.
  await setUp.unpack('Far lamp', firstGenerationLamp.hardwareRevision, { level: -75 });
  const nearLamp = await setUp.unpack('Near lamp', firstGenerationLamp.hardwareRevision, { level: -60 });

  expect((await setUp.find()).name).toBe(nearLamp.name);
});

// During a setup, the phone joins the new device's own Wi-Fi. There, it can reach neither the home nor the cloud.
const readFromCloud = () =>
  setUp.app.cloudService.syncDataFromCloud(setUp.app.getState().account.accountToken);

it('after the user has left a setup, the app reaches the home and the cloud again', async () => {
  const kitchenLamp = home.device('Kitchen lamp');
  kitchenLamp.change({ status: 'off' });
  await setUp.findNewLamp(firstGenerationLamp);
  // Proves that the phone is cut off during the setup. Without this, the successful read after
  // leaving would show nothing.
  await expect(readFromCloud()).rejects.toThrow();

  setUp.leave();

  await vi.waitFor(readFromCloud);
  await setUp.app.untilRoute(kitchenLamp, 'local');
  await setUp.app.send(kitchenLamp, { status: 'on' });
  await vi.waitFor(() => expect(kitchenLamp.state.status).toBe('on'));
});

it('the app refuses to set up a pet fountain, which needs another app', async () => {
  setUp.app.setNetwork({ hasBluetooth: false });
  await setUp.unpack('Fountain', wifiLamp.hardwareRevision, { productId: '@tovra.drinu' });
  await setUp.find();

  setUp.send({ type: 'NEXT' });

  await setUp.untilStep('UNSUPPORTED_DEVICE');
  await vi.waitFor(readFromCloud); // the phone has left the fountain's Wi-Fi
});
