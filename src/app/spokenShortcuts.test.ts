import { afterAll, afterEach, beforeAll, beforeEach, describe, expect, it, vi } from 'vitest';
import type { SimulatedDevice } from '../../simulated-home/devices/simulatedDevice';
import { startTestHome, type TestHome } from '../../simulated-home/testing/startTestHome';
import { type ShortcutAction, startAppWithVoiceService } from './testing/startAppWithVoiceService';

// A shortcut changes one property of a device (`msgKey`), such as "color", to a value. For some properties, its `option` is
// a second value, such as the brightness of the colour. The app ignores a shortcut that is repeated at once.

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

describe('a lamp', () => {
  let lamp: SimulatedDevice;

  beforeEach(async () => {
    lamp = home.device('Bedside lamp');
    await phone.app.untilRoute(lamp, 'local');
    lamp.change({ status: 'off' });
    lamp.journal.clear();
  });

  it('plays the scene of a shortcut at the chosen brightness', async () => {
    const FIRST_SCENE = 100; // the number of a built-in scene
    const sceneAt30Percent: ShortcutAction = { msgKey: 'scene', value: FIRST_SCENE, option: 30 };
    phone.speak(await phone.createShortcut(lamp, sceneAt30Percent));

    await vi.waitFor(() =>
      expect(getChanges(lamp)).toEqual([{ brightness: { percentage: 30 } }, { status: 'on' }]),
    );
    const SCENE_SLOT = 0; // where the app stores the scene that the lamp plays
    expect(lamp.slots.map(({ id }) => id)).toContain(SCENE_SLOT);
  });

  it('is changed only once if the phone reports a shortcut twice', async () => {
    const green = { red: 10, green: 200, blue: 30 };
    const greenAt40Percent: ShortcutAction = { msgKey: 'color', value: green, option: 40 };
    const shortcut = await phone.createShortcut(lamp, greenAt40Percent);
    await lamp.unplug(); // so the app has to keep the change until the lamp is back
    await phone.app.untilRoute(lamp, 'offline');

    phone.speak(shortcut);
    phone.speak(shortcut); // as the phone's voice service does if the shortcut has started the app
    await lamp.plugIn();

    await vi.waitFor(() => expect(getChanges(lamp)).toHaveLength(1));
    await untilAnswered(lamp); // by now, a second change would have arrived as well
    expect(getChanges(lamp)).toEqual([
      { status: 'on', brightness: { percentage: 40 }, color: expect.anything() },
    ]);
  });
});

describe.each<[string, { name: string; action: ShortcutAction; change: object }]>([
  [
    'to switch off the air purifier',
    {
      name: 'Air purifier',
      action: { msgKey: 'status', value: 'off' },
      change: { status: 'off' },
    },
  ],
  [
    'to set the air purifier to its second level',
    {
      name: 'Air purifier',
      action: { msgKey: 'run_mode', value: 0, option: 2 }, // mode 0 runs at a fixed level, the option
      change: { run_mode: 0, p_level: 2 },
    },
  ],
  [
    'to start the vacuum with full suction',
    {
      name: 'Robot vacuum',
      action: { msgKey: 'suction', value: 4 }, // full suction
      change: { cleaning: 'on', suction: 4 },
    },
  ],
  [
    'to send the vacuum to its dock',
    {
      name: 'Robot vacuum',
      action: { msgKey: 'workingmode', value: 9 }, // mode 9 drives to the dock
      change: { workingmode: 9 },
    },
  ],
])('a shortcut %s', (_, { name, action, change }) => {
  let device: SimulatedDevice;

  beforeEach(async () => {
    letAppForgetLastShortcut();
    device = home.device(name);
    await phone.app.untilRoute(device, 'local');
    device.journal.clear();
  });
  afterEach(() => untilAnswered(device)); // so that no command arrives during the next test

  it('sends exactly one change to the device', async () => {
    phone.speak(await phone.createShortcut(device, action));

    await vi.waitFor(() => expect(getChanges(device)).toEqual([change]));
    await untilAnswered(device); // by now, a second change would have arrived as well
    expect(getChanges(device)).toEqual([change]);
  });

  it.each([
    ['value', { value: 77 }],
    ['device', { id: 'constructor' }], // a name that every object has in JavaScript
  ])('is ignored if its %s is unknown', async (_, unknown) => {
    const valid = await phone.createShortcut(device, action);

    phone.speak({ ...valid, ...unknown });
    phone.speak(valid); // its change arrives after any change by the unknown shortcut

    await vi.waitFor(() => expect(getChanges(device)).toEqual([change]));
  });
});

/** Runs an unknown shortcut, so that the next one isn't a repetition. */
const letAppForgetLastShortcut = () => phone.speak('unknown shortcut');

/** Returns the changes that the app has sent to a device, without the fields that all messages have. */
const getChanges = ({ journal }: SimulatedDevice): object[] =>
  journal
    .list('request')
    .map(({ body }) => {
      const { type, id, ts, action, ...change } = body as Record<string, unknown>;
      return change;
    })
    .filter((change) => Object.keys(change).length > 0);

/** Waits until the device has answered a request, and so all commands before. */
const untilAnswered = ({ deviceId }: SimulatedDevice) => phone.app.connectionOf(deviceId)!.client!.request();
