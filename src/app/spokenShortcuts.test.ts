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
  const FIXED_LEVEL = 0; // the purifier's mode in which the user chooses the fan level
  const FULL = 4;
  const DRIVE_TO_DOCK = 9;

  it.each<[string, { device: string; saved: SavedShortcut; change: object }]>([
    [
      'switches off the air purifier',
      { device: 'Air purifier', saved: { msgKey: 'status', value: 'off' }, change: { status: 'off' } },
    ],
    [
      'sets the air purifier to its second fan level',
      {
        device: 'Air purifier',
        saved: { msgKey: 'run_mode', value: FIXED_LEVEL, option: 2 },
        change: { run_mode: FIXED_LEVEL, p_level: 2 },
      },
    ],
    [
      'starts the vacuum with full suction',
      {
        device: 'Robot vacuum',
        saved: { msgKey: 'suction', value: FULL },
        change: { cleaning: 'on', suction: FULL },
      },
    ],
    [
      'sends the vacuum to its dock',
      {
        device: 'Robot vacuum',
        saved: { msgKey: 'workingmode', value: DRIVE_TO_DOCK },
        change: { workingmode: DRIVE_TO_DOCK },
      },
    ],
  ])('%s', async (_, { device: name, saved, change }) => {
    const device = await findDevice(name);

    await runSavedShortcut(device, saved);

    await expectChanges(device, [change]);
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

interface SavedShortcut {
  msgKey: MessageKeyForSiri;
  value: unknown;
  option?: number;
}

/** Runs a shortcut that the user has saved in the app. */
async function runSavedShortcut(
  { deviceId }: SimulatedDevice,
  { msgKey, value, option }: SavedShortcut,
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
