import { afterAll, beforeAll, expect, it, vi } from 'vitest';
import type { SimulatedDevice } from '../../simulated-home/devices/simulatedDevice';
import { startTestHome, type TestHome } from '../../simulated-home/testing/startTestHome';
import { getChanges, startAppWithVoiceService } from './testing/startAppWithVoiceService';

/*
 * The user says a sentence, and the phone sends the shortcut for it to the app. The shortcut may be invalid or out of date.
 * The app then has to ignore it, but run the next one.
 */

let home: TestHome;
let phone: Awaited<ReturnType<typeof startAppWithVoiceService>>;

beforeAll(async () => {
  home = await startTestHome();
  phone = await startAppWithVoiceService(home);
});
afterAll(async () => {
  await phone.app.close();
  await home.close();
});

it.each([
  ['power state', { msgKey: 'status', value: 'unknown' }],
  ['mode', { msgKey: 'run_mode', value: 77 }],
])('the air purifier ignores a shortcut with an unknown %s', async (_, shortcut) => {
  const purifier = await findDevice('Air purifier');

  speak({ ...shortcut, id: purifier.deviceId });
  speak({ msgKey: 'status', value: 'off', id: purifier.deviceId }); // valid

  await vi.waitFor(() => expect(getChanges(purifier)).toEqual([{ status: 'off' }]));
});

it.each([
  ['suction', { msgKey: 'suction', value: 77 }],
  ['mode', { msgKey: 'workingmode', value: 77 }],
])('the vacuum ignores a shortcut with an unknown %s', async (_, shortcut) => {
  const vacuum = await findDevice('Robot vacuum');

  speak({ ...shortcut, id: vacuum.deviceId });
  speak({ msgKey: 'cleaning', value: 'on', id: vacuum.deviceId }); // valid

  await vi.waitFor(() => expect(getChanges(vacuum)).toEqual([{ cleaning: 'on' }]));
});

it('a shortcut for a deleted device is ignored', async () => {
  const purifier = await findDevice('Air purifier');

  speak({ msgKey: 'status', value: 'on', id: 'deleted-device' });
  speak({ msgKey: 'status', value: 'off', id: purifier.deviceId }); // valid

  await vi.waitFor(() => expect(getChanges(purifier)).toEqual([{ status: 'off' }]));
});

it('a shortcut that the phone reports twice changes the lamp only once', async () => {
  const lamp = await findDevice('Bedside lamp');
  await lamp.unplug();
  await phone.app.untilRoute(lamp, 'offline');

  const green = { red: 0, green: 255, blue: 0 };
  const greenShortcut = { msgKey: 'color', value: green, option: 40, id: lamp.deviceId }; // at 40 % brightness
  speak(greenShortcut);
  speak(greenShortcut);
  await lamp.plugIn(); // now the app can send the change

  const change = { status: 'on', color: green, brightness: { percentage: 40 } };
  await vi.waitFor(() => expect(getChanges(lamp)).toEqual([change]));
  await phone.untilAnswered(lamp); // by now, a second change would have arrived as well
  expect(getChanges(lamp)).toEqual([change]);
});

/** Waits until the app is connected to a device, and forgets what the device has received so far. */
async function findDevice(name: string): Promise<SimulatedDevice> {
  const device = home.device(name);
  await phone.app.untilRoute(device, 'local');
  device.journal.clear();
  return device;
}

/** Sends the app a shortcut for the device with this id. */
const speak = (shortcut: { id: string; msgKey: string; value: unknown; option?: number }) =>
  phone.speak({ entityType: 'device', ...shortcut });
