import { afterAll, afterEach, beforeAll, expect, it, vi } from 'vitest';
import { type LampSetUps, startLampSetUps } from './testing/startLampSetUps';
import { bluetoothLamp, firstGenerationLamp } from './testing/startTestSetUp';

let setUp: LampSetUps;
beforeAll(async () => {
  vi.doMock('#/platform/timeZone', async (load) => ({
    ...(await load<object>()),
    getTimeZone: () => 'Europe/Lisbon',
  }));
  setUp = await startLampSetUps();
});
afterEach(() => setUp.cleanUp());
afterAll(() => setUp.close());

it.each([
  ['a first-generation lamp', firstGenerationLamp],
  ['a lamp with Bluetooth', bluetoothLamp],
])('after its setup, %s is connected at home and registered in the cloud', async (_, kind) => {
  const lamp = await setUp.setUpNewLamp(kind);

  const link = setUp.app.connectionOf(lamp.deviceId);
  expect(link).toMatchObject({ type: 'local', status: 'connected' });
  await vi.waitFor(() => expect(setUp.recordOf(lamp)?.cloudDeviceId).toBeTruthy());
  expect(setUp.isInCloud(lamp)).toBe(true);
});

it('a new lamp gets the phone’s time zone', async () => {
  const lamp = await setUp.setUpNewLamp(firstGenerationLamp);

  const LISBON = 'WET0WEST,M3.5.0/1,M10.5.0'; // as devices write it
  await vi.waitFor(() => expect(lamp.journal.list('geo').at(-1)?.body).toMatchObject({ timezone: LISBON }));
});

it('a new lamp can join a network whose name contains an umlaut', async () => {
  const lamp = await setUp.setUpNewLamp(firstGenerationLamp, { network: 'Gäste', password: 'for guests' });

  expect(lamp.record.ssid).toBe('Gäste');
});

it('the app finds the nearer of two new lamps first', async () => {
  await setUp.unpackLamp('Far lamp', { signal: 'weak' });
  await setUp.unpackLamp('Near lamp', { signal: 'strong' });

  expect(await setUp.findFirstLamp()).toBe('Near lamp');
});
