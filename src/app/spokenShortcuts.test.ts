import { beforeAll, describe, expect, it, vi } from 'vitest';
import type { MessageKeyForSiri } from '#/assistants/shortcuts/shortcutConfig';
import type { SimulatedDevice } from '../../simulated-home/devices/simulatedDevice';
import { home, type Phone, startHome, startPhoneWithDevices } from './testing/phonesAtHome';

/*
 * The user says a sentence, and the phone sends the shortcut for it to the app. A shortcut sets a property of a device
 * (`msgKey`) to a value. Some have an `option`, such as the brightness.
 */

/** Runs a shortcut in the app, as the phone does when it has recognised the sentence. */
let speak = (_shortcut: object) => {};
vi.mock('#/platform/voiceShortcuts', () => ({
  voiceShortcuts: {
    onShortcut(listener: typeof speak) {
      speak = listener;
      return () => {};
    },
    getInitialShortcut: async () => null,
  },
}));

let app: Phone;

beforeAll(startHome);
beforeAll(async () => {
  // On a busy machine, answers may be late. The app must not repeat its commands because of that.
  app = await startPhoneWithDevices({ lateCommand: 15_000 });
  const { startShortcuts } = await app.load(() => import('#/assistants/shortcuts/startShortcuts'));
  startShortcuts();
});

describe('a shortcut', () => {
  it('switches off the air purifier', async () => {
    const purifier = await findDevice('Air purifier');

    await runSavedShortcut(purifier, { msgKey: 'status', value: 'off' });

    await expectChanges(purifier, [{ status: 'off' }]);
  });

  it('sets the air purifier to its second fan level', async () => {
    const purifier = await findDevice('Air purifier');
    const FIXED_LEVEL = 0; // the mode in which the user chooses the fan level

    await runSavedShortcut(purifier, { msgKey: 'run_mode', value: FIXED_LEVEL, option: 2 });

    await expectChanges(purifier, [{ run_mode: FIXED_LEVEL, p_level: 2 }]);
  });

  it('starts the vacuum with full suction', async () => {
    const vacuum = await findDevice('Robot vacuum');
    const FULL = 4;

    await runSavedShortcut(vacuum, { msgKey: 'suction', value: FULL });

    await expectChanges(vacuum, [{ cleaning: 'on', suction: FULL }]);
  });

  it('sends the vacuum to its dock', async () => {
    const vacuum = await findDevice('Robot vacuum');
    const DRIVE_TO_DOCK = 9;

    await runSavedShortcut(vacuum, { msgKey: 'workingmode', value: DRIVE_TO_DOCK });

    await expectChanges(vacuum, [{ workingmode: DRIVE_TO_DOCK }]);
  });

  it('plays a scene on a lamp that is off, at the chosen brightness', async () => {
    const lamp = await findDevice('Bedside lamp');
    lamp.change({ status: 'off' });
    const FIRST_SCENE = 100;
    const brightness = 30;

    await runSavedShortcut(lamp, { msgKey: 'scene', value: FIRST_SCENE, option: brightness });

    await expectChanges(lamp, [{ brightness: { percentage: brightness } }, { status: 'on' }]);
    const SCENE_SLOT = 0; // where lamps store the scene that they play
    expect(lamp.slots.map(({ id }) => id)).toContain(SCENE_SLOT);
  });

  it('changes the lamp only once if the phone reports it twice', async () => {
    const lamp = await findDevice('Bedside lamp');
    await lamp.unplug();
    await app.untilRoute(lamp, 'offline');

    const green = { red: 0, green: 255, blue: 0 };
    const shortcut = { entityType: 'device', id: lamp.deviceId, msgKey: 'color', value: green, option: 40 };
    speak(shortcut);
    speak(shortcut);
    await lamp.plugIn(); // now the app can send the change

    await expectChanges(lamp, [{ status: 'on', color: green, brightness: { percentage: 40 } }]);
  });
});

// A shortcut may be out of date. The app then has to ignore it, but run the next one.
describe('the app ignores a shortcut', () => {
  it.each([
    ['an unknown power state of the air purifier', { msgKey: 'status', value: 'unknown' }],
    ['an unknown mode of the air purifier', { msgKey: 'run_mode', value: 77 }],
    ['a deleted device', { msgKey: 'status', value: 'on', id: 'deleted-device' }],
  ])('for %s', async (_, shortcut) => {
    const purifier = await findDevice('Air purifier');

    speak({ entityType: 'device', id: purifier.deviceId, ...shortcut });
    speak({ entityType: 'device', id: purifier.deviceId, msgKey: 'status', value: 'off' }); // valid

    await vi.waitFor(() => expect(getChanges(purifier)).toEqual([{ status: 'off' }]));
  });

  it.each([
    ['suction', { msgKey: 'suction', value: 77 }],
    ['mode', { msgKey: 'workingmode', value: 77 }],
  ])('for an unknown %s of the vacuum', async (_, shortcut) => {
    const vacuum = await findDevice('Robot vacuum');

    speak({ entityType: 'device', id: vacuum.deviceId, ...shortcut });
    speak({ entityType: 'device', id: vacuum.deviceId, msgKey: 'cleaning', value: 'on' }); // valid

    await vi.waitFor(() => expect(getChanges(vacuum)).toEqual([{ cleaning: 'on' }]));
  });
});

/** Waits until the app is connected to a device, and forgets what the device has received so far. */
async function findDevice(name: string): Promise<SimulatedDevice> {
  const device = home.device(name);
  await app.untilRoute(device, 'local');
  device.journal.clear();
  return device;
}

/** Runs a shortcut that the user has saved in the app. */
async function runSavedShortcut(
  { deviceId }: SimulatedDevice,
  { msgKey, value, option }: { msgKey: MessageKeyForSiri; value: unknown; option?: number },
): Promise<void> {
  const { getShortcutConfig } = await app.load(() => import('#/assistants/shortcuts/shortcutConfig'));
  const record = app.getState().devices[deviceId]!;
  const { userInfo } = getShortcutConfig(record, msgKey, value, 'Now', option);
  speak(JSON.parse(JSON.stringify(userInfo))); // as the phone has stored it
}

/** Expects that the app sends these changes to the device, and no others. */
async function expectChanges(device: SimulatedDevice, changes: object[]): Promise<void> {
  await vi.waitFor(() => expect(getChanges(device)).toEqual(changes));
  // When the device has answered a request, another change would have arrived as well.
  await app.connectionOf(device.deviceId)!.client!.request();
  expect(getChanges(device)).toEqual(changes);
}

/** Returns the changes that the app has sent to a device, without the fields that all messages have. */
const getChanges = ({ journal }: SimulatedDevice): object[] =>
  journal
    .list('request')
    .map(({ body }) => {
      const { type, id, ts, action, ...change } = body as Record<string, unknown>;
      return change;
    })
    .filter((change) => Object.keys(change).length > 0);
