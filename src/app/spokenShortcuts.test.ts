import { afterAll, beforeAll, expect, it, vi } from 'vitest';
import type { SimulatedDevice } from '../../simulated-home/devices/simulatedDevice';
import { startTestHome, type TestHome } from '../../simulated-home/testing/startTestHome';
import {
  getChanges,
  type ShortcutAction,
  startAppWithVoiceService,
} from './testing/startAppWithVoiceService';

/*
 * The user says a sentence, and the phone runs the shortcut for it. A shortcut sets a property of a device (`msgKey`) to a
 * value.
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

it('a shortcut switches off the air purifier', async () => {
  const purifier = home.device('Air purifier');

  await runShortcut(purifier, { msgKey: 'status', value: 'off' });

  await expectChanges(purifier, [{ status: 'off' }]);
});

it('a shortcut sets the air purifier to its second fan level', async () => {
  const purifier = home.device('Air purifier');
  const FIXED_LEVEL = 0; // the mode in which the user chooses the fan level
  const level = 2;

  await runShortcut(purifier, { msgKey: 'run_mode', value: FIXED_LEVEL, option: level });

  await expectChanges(purifier, [{ run_mode: FIXED_LEVEL, p_level: level }]);
});

it('a shortcut starts the vacuum with full suction', async () => {
  const vacuum = home.device('Robot vacuum');
  const FULL = 4;

  await runShortcut(vacuum, { msgKey: 'suction', value: FULL });

  await expectChanges(vacuum, [{ cleaning: 'on', suction: FULL }]);
});

it('a shortcut sends the vacuum to its dock', async () => {
  const vacuum = home.device('Robot vacuum');
  const DRIVE_TO_DOCK = 9;

  await runShortcut(vacuum, { msgKey: 'workingmode', value: DRIVE_TO_DOCK });

  await expectChanges(vacuum, [{ workingmode: DRIVE_TO_DOCK }]);
});

it('a shortcut plays a scene on a lamp that is off, at the chosen brightness', async () => {
  const lamp = home.device('Bedside lamp');
  lamp.change({ status: 'off' });
  const FIRST_SCENE = 100;
  const brightness = 30;

  await runShortcut(lamp, { msgKey: 'scene', value: FIRST_SCENE, option: brightness });

  await expectChanges(lamp, [{ brightness: { percentage: brightness } }, { status: 'on' }]);
  const SCENE_SLOT = 0; // where lamps store the scene that they play
  expect(lamp.slots.map(({ id }) => id)).toContain(SCENE_SLOT);
});

async function runShortcut(device: SimulatedDevice, action: ShortcutAction): Promise<void> {
  await phone.app.untilRoute(device, 'local');
  device.journal.clear();
  phone.speak(await phone.createShortcut(device, action));
}

/** Expects that the app sends these changes to the device, and no others. */
async function expectChanges(device: SimulatedDevice, changes: object[]): Promise<void> {
  await vi.waitFor(() => expect(getChanges(device)).toEqual(changes));
  await phone.untilAnswered(device); // by now, another change would have arrived as well
  expect(getChanges(device)).toEqual(changes);
}
