import { afterAll, beforeAll, expect, it, vi } from 'vitest';
import { startTestHome, type TestHome } from '../../simulated-home/testing/startTestHome';
import {
  getChanges,
  type ShortcutAction,
  startAppWithVoiceService,
} from './testing/startAppWithVoiceService';

// A shortcut sets a property of a device (`msgKey`) to a value. Its `option` is a second value, such as the brightness.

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

/** Runs a new shortcut for a device. Returns the changes that the app then sends to the device. */
async function runShortcut(deviceName: string, action: ShortcutAction): Promise<object[]> {
  const device = home.device(deviceName);
  await phone.app.untilRoute(device, 'local');
  device.journal.clear();
  phone.speak(await phone.createShortcut(device, action));
  await vi.waitFor(() => expect(getChanges(device)).not.toEqual([]));
  await phone.untilAnswered(device); // by now, a second change would have arrived as well
  return getChanges(device);
}

it('a shortcut switches off the air purifier', async () => {
  const changes = await runShortcut('Air purifier', { msgKey: 'status', value: 'off' });

  expect(changes).toEqual([{ status: 'off' }]);
});

it('a shortcut sets the air purifier to its second level', async () => {
  const FIXED_LEVEL = 0; // a mode of the air purifier

  const changes = await runShortcut('Air purifier', { msgKey: 'run_mode', value: FIXED_LEVEL, option: 2 });

  expect(changes).toEqual([{ run_mode: FIXED_LEVEL, p_level: 2 }]);
});

it('a shortcut starts the vacuum with full suction', async () => {
  const FULL = 4;

  const changes = await runShortcut('Robot vacuum', { msgKey: 'suction', value: FULL });

  expect(changes).toEqual([{ cleaning: 'on', suction: FULL }]);
});

it('a shortcut sends the vacuum to its dock', async () => {
  const DRIVE_TO_DOCK = 9;

  const changes = await runShortcut('Robot vacuum', { msgKey: 'workingmode', value: DRIVE_TO_DOCK });

  expect(changes).toEqual([{ workingmode: DRIVE_TO_DOCK }]);
});

it('a shortcut plays a scene on a lamp that is off, at the chosen brightness', async () => {
  const lamp = home.device('Bedside lamp');
  lamp.change({ status: 'off' });
  const FIRST_SCENE = 100;

  await runShortcut('Bedside lamp', { msgKey: 'scene', value: FIRST_SCENE, option: 30 });

  await vi.waitFor(() =>
    expect(getChanges(lamp)).toEqual([{ brightness: { percentage: 30 } }, { status: 'on' }]),
  );
  const SCENE_SLOT = 0; // where lamps store the scene that they play
  expect(lamp.slots.map(({ id }) => id)).toContain(SCENE_SLOT);
});
