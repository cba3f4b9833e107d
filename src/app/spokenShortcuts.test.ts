import { afterAll, beforeAll, beforeEach, describe, expect, it, vi } from 'vitest';
import type { ShortcutInfo } from '#/assistants/shortcuts/shortcutConfig';
import type { SimulatedDevice } from '../../simulated-home/devices/simulatedDevice';
import { startTestHome, type TestHome } from '../../simulated-home/testing/startTestHome';
import { type AppAtHome, startAppAtHome } from './testing/startAppAtHome';

let home: TestHome;
let app: AppAtHome;
/** Runs a shortcut, as if the phone's voice service had recognised it. */
let speak: (shortcut: unknown) => void;

beforeAll(async () => {
  home = await startTestHome();
  vi.doMock('#/platform/voiceShortcuts', () => ({
    voiceShortcuts: {
      onShortcut(listener: typeof speak) {
        speak = listener;
        return () => {};
      },
      getInitialShortcut: async () => null,
    },
  }));
  // On a busy machine, answers may be late, and the app would send a stop again.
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

  it('is switched on when a scene starts', async () => {
    speak(await createShortcut(lamp, { msgKey: 'scene', value: 100, option: 30 }));

    await vi.waitFor(() =>
      expect(getChanges(lamp)).toEqual(['{"brightness":{"percentage":30}}', '{"status":"on"}']),
    );
    expect(lamp.slots.map(({ id }) => id)).toContain(SCENE_SLOT);
  });

  it('that is unplugged gets a repeated shortcut only once, when it is back', async () => {
    const green = { red: 10, green: 200, blue: 30 };
    const shortcut = await createShortcut(lamp, { msgKey: 'color', value: green, option: 40 });
    await lamp.unplug();
    await app.untilRoute(lamp, 'offline');

    speak(shortcut);
    speak({ ...shortcut });
    await lamp.plugIn();

    await vi.waitFor(() => expect(getChanges(lamp)).toHaveLength(1));
    expect(getChanges(lamp)[0]).toMatch(/^{"status":"on","brightness":{"percentage":40},"color":/);
  });
});

describe.each<[string, { name: string; action: Action; change: string }]>([
  [
    'switches off the air purifier',
    {
      name: 'Air purifier',
      action: { msgKey: 'status', value: 'off' },
      change: '{"status":"off"}',
    },
  ],
  [
    'sets the air purifier’s mode and level',
    {
      name: 'Air purifier',
      action: { msgKey: 'run_mode', value: 0, option: 2 },
      change: '{"p_level":2,"run_mode":0}',
    },
  ],
  [
    'starts the vacuum with more suction',
    {
      name: 'Robot vacuum',
      action: { msgKey: 'suction', value: 4 },
      change: '{"cleaning":"on","suction":4}',
    },
  ],
  [
    'sends the vacuum to its dock',
    {
      name: 'Robot vacuum',
      action: { msgKey: 'workingmode', value: 9 },
      change: '{"workingmode":9}',
    },
  ],
])('a shortcut that %s', (_, { name, action, change }) => {
  let device: SimulatedDevice;

  beforeEach(async () => {
    device = home.device(name);
    await app.untilRoute(device, 'local');
    device.journal.clear();
  });

  it('changes exactly that', async () => {
    speak(await createShortcut(device, action));

    await vi.waitFor(() => expect(getChanges(device)).toEqual([change]));
    await untilAnswered(device);
  });

  it('is ignored if its value or its device is unknown', async () => {
    speak(await createShortcut(device, { ...action, value: 77 }));
    speak({ ...(await createShortcut(device, action)), id: 'constructor' });
    speak(await createShortcut(device, action));

    await vi.waitFor(() => expect(getChanges(device)).toEqual([change]));
    await untilAnswered(device);
  });
});

/** The slot in which a lamp stores the scene that plays. */
const SCENE_SLOT = 0;

type Action = Pick<ShortcutInfo, 'msgKey' | 'value' | 'option'>;

/** Returns a saved shortcut as the voice service sends it back. */
async function createShortcut({ deviceId }: SimulatedDevice, { msgKey, value, option }: Action) {
  const { getShortcutConfig } = await import('#/assistants/shortcuts/shortcutConfig');
  const record = app.store.getState().devices[deviceId]!;
  const { userInfo } = getShortcutConfig(record, msgKey, value, 'Now', option);
  return JSON.parse(JSON.stringify(userInfo));
}

/** Returns the changes that the app has sent to a device, as JSON, because the order of their fields matters. */
const getChanges = ({ journal }: SimulatedDevice): string[] =>
  journal
    .list('request')
    .map(({ body }) => {
      const { type, id, ts, action, ...change } = body as Record<string, unknown>;
      return JSON.stringify(change);
    })
    .filter((change) => change !== '{}');

/**
 * Waits until the device has answered. Until then, a command might still arrive after the next one, which the app would
 * then send twice.
 */
const untilAnswered = ({ deviceId }: SimulatedDevice) => app.connectionOf(deviceId)!.client!.request();
