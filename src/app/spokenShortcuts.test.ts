import { afterAll, afterEach, beforeAll, beforeEach, describe, expect, it, vi } from 'vitest';
import type { ShortcutInfo } from '#/assistants/shortcuts/shortcutConfig';
import type { SimulatedDevice } from '../../simulated-home/devices/simulatedDevice';
import { startTestHome, type TestHome } from '../../simulated-home/testing/startTestHome';
import { type AppAtHome, startAppAtHome } from './testing/startAppAtHome';

/*
 * A shortcut changes one property of a device (`msgKey`) to a value. Some have an `option`, such as the brightness of a
 * colour. The tests expect the exact JSON that devices receive, with its fields in this order.
 */

let home: TestHome;
let app: AppAtHome;
/** Runs a shortcut, as if the phone's voice service had recognised it. */
let speak: (shortcut: unknown) => void;

beforeAll(async () => {
  home = await startTestHome();
  replaceVoiceService();
  // On a busy machine, answers may be late. The app must not repeat its commands because of that.
  app = await startAppAtHome(home, { times: { lateCommand: 15_000 } });
  const { startShortcuts } = await import('#/assistants/shortcuts/startShortcuts');
  startShortcuts();
});
afterAll(async () => {
  await app.close();
  await home.close();
});

describe('a lamp', () => {
  let lamp: SimulatedDevice;

  beforeEach(async () => {
    lamp = home.device('Bedside lamp');
    await app.untilRoute(lamp, 'local');
    lamp.change({ status: 'off' });
    lamp.journal.clear();
  });

  it('is switched on when a shortcut starts a scene', async () => {
    const FIRST_SCENE = 100; // the number of a built-in scene
    const sceneAt30Percent: Action = { msgKey: 'scene', value: FIRST_SCENE, option: 30 };
    speak(await createShortcut(lamp, sceneAt30Percent));

    await vi.waitFor(() =>
      expect(getChanges(lamp)).toEqual(['{"brightness":{"percentage":30}}', '{"status":"on"}']),
    );
    const SCENE_SLOT = 0; // where lamps store the scene that plays
    expect(lamp.slots.map(({ id }) => id)).toContain(SCENE_SLOT);
  });

  it('that was unplugged is changed only once, even if the phone reports the shortcut twice', async () => {
    const green = { red: 10, green: 200, blue: 30 };
    const greenAt40Percent: Action = { msgKey: 'color', value: green, option: 40 };
    const shortcut = await createShortcut(lamp, greenAt40Percent);
    await lamp.unplug();
    await app.untilRoute(lamp, 'offline');

    speak(shortcut);
    speak(shortcut); // as the phone's voice service does if the shortcut has started the app
    await lamp.plugIn();

    await vi.waitFor(() => expect(getChanges(lamp)).toHaveLength(1));
    await untilAnswered(lamp); // it answers in order, so a second change would have arrived by now
    expect(getChanges(lamp)).toHaveLength(1);
    expect(getChanges(lamp)[0]).toMatch(/^{"status":"on","brightness":{"percentage":40},"color":/);
  });
});

describe.each<[string, { name: string; action: Action; change: string }]>([
  [
    'to switch off the air purifier',
    {
      name: 'Air purifier',
      action: { msgKey: 'status', value: 'off' },
      change: '{"status":"off"}',
    },
  ],
  [
    'to set the air purifier to its second level',
    {
      name: 'Air purifier',
      action: { msgKey: 'run_mode', value: 0, option: 2 }, // mode 0 runs at a fixed level
      change: '{"p_level":2,"run_mode":0}',
    },
  ],
  [
    'to start the vacuum with full suction',
    {
      name: 'Robot vacuum',
      action: { msgKey: 'suction', value: 4 },
      change: '{"cleaning":"on","suction":4}',
    },
  ],
  [
    'to send the vacuum to its dock',
    {
      name: 'Robot vacuum',
      action: { msgKey: 'workingmode', value: 9 }, // mode 9 drives to the dock
      change: '{"workingmode":9}',
    },
  ],
])('a shortcut %s', (_, { name, action, change }) => {
  let device: SimulatedDevice;

  beforeEach(async () => {
    device = home.device(name);
    await app.untilRoute(device, 'local');
    device.journal.clear();
  });
  afterEach(() => untilAnswered(device)); // so that no command arrives during the next test

  it('sends exactly one change to the device', async () => {
    speak(await createShortcut(device, action));

    await vi.waitFor(() => expect(getChanges(device)).toEqual([change]));
  });

  it('is ignored if its value or its device is unknown', async () => {
    const valid = await createShortcut(device, action);

    speak({ ...valid, value: 77 });
    speak({ ...valid, id: 'constructor' }); // a name that every object has in JavaScript
    speak(valid);

    // The device would have received the others before the valid one.
    await vi.waitFor(() => expect(getChanges(device)).toEqual([change]));
  });
});

/** Replaces the phone's voice service by `speak`. */
function replaceVoiceService(): void {
  vi.doMock('#/platform/voiceShortcuts', () => ({
    voiceShortcuts: {
      onShortcut(listener: typeof speak) {
        speak = listener;
        return () => {};
      },
      getInitialShortcut: async () => null,
    },
  }));
}

type Action = Pick<ShortcutInfo, 'msgKey' | 'value' | 'option'>;

/** Returns a saved shortcut as the voice service sends it back. */
async function createShortcut({ deviceId }: SimulatedDevice, { msgKey, value, option }: Action) {
  const { getShortcutConfig } = await import('#/assistants/shortcuts/shortcutConfig');
  const record = app.store.getState().devices[deviceId]!;
  const { userInfo } = getShortcutConfig(record, msgKey, value, 'Now', option);
  return JSON.parse(JSON.stringify(userInfo));
}

/** Returns the changes that the app has sent to a device, as JSON. */
const getChanges = ({ journal }: SimulatedDevice): string[] =>
  journal
    .list('request')
    .map(({ body }) => {
      const { type, id, ts, action, ...change } = body as Record<string, unknown>;
      return JSON.stringify(change);
    })
    .filter((change) => change !== '{}');

/** Waits until the device has answered a request, and so all commands before. */
const untilAnswered = ({ deviceId }: SimulatedDevice) => app.connectionOf(deviceId)!.client!.request();
