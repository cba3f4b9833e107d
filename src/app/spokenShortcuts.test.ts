import { afterAll, beforeAll, beforeEach, expect, it, vi } from 'vitest';
import type { ShortcutConfig, ShortcutInfo } from '#/assistants/shortcuts/shortcutConfig';
import { startTestHome, type TestHome } from '../../simulated-home/testing/startTestHome';
import { startTestApp, type TestApp } from './testing/startTestApp';

let home: TestHome;
let app: TestApp;
let speak: (userInfo: unknown) => void;
let config: typeof import('#/assistants/shortcuts/shortcutConfig');

beforeAll(async () => {
  home = await startTestHome();
  vi.doMock('#/platform/voiceShortcuts', () => ({
    voiceShortcuts: {
      onShortcut: (listener: typeof speak) => {
        speak = listener;
        return () => {};
      },
      getInitialShortcut: async () => null,
    },
  }));
  app = await startTestApp({ cloudUrl: home.cloud.url, homeUrl: home.controlUrl });
  // On a busy machine, answers may be late, and the app would send a stop again.
  Object.assign(app.connectionTimeouts, {
    returnCheck: 1000,
    call: 300,
    callAfterReturn: 300,
    lateCommand: 15_000,
  });
  await app.logIn(home.cloud.demoAccount);
  app.connectDevices();
  config = await import('#/assistants/shortcuts/shortcutConfig');
  (await import('#/assistants/shortcuts/startShortcuts')).startShortcuts();
});
afterAll(async () => {
  await app.close();
  await home.close();
});
beforeEach(async () => {
  for (const name of ['Bedside lamp', 'Air purifier', 'Robot vacuum'])
    await vi.waitFor(() => expect(statusOf(name)).toBe('connected'), 20_000);
});

const statusOf = (name: string) => app.connectionOf(home.device(name).deviceId)?.status;

type Action = Pick<ShortcutInfo, 'msgKey' | 'value' | 'option'>;

/** Returns a saved shortcut as the voice service sends it back. */
function shortcutFor(name: string, { msgKey, value, option }: Action): ShortcutConfig['userInfo'] {
  const record = app.getDeviceById(home.device(name).deviceId)(app.store.getState())!;
  return JSON.parse(JSON.stringify(config.getShortcutConfig(record, msgKey, value, 'Now', option).userInfo));
}

/** The requests that changed the device's state, each as a list of its fields. */
const writesTo = (name: string) =>
  home
    .device(name)
    .journal.list('request')
    .map(({ body }) => Object.entries(body as object).filter(([key]) => !['type', 'id'].includes(key)))
    .filter((members) => members.length > 0);

it('waits for an unplugged lamp and sends it one message', async () => {
  const lamp = home.device('Bedside lamp');
  await lamp.unplug();
  await vi.waitFor(() => expect(statusOf(lamp.name)).not.toBe('connected'), 20_000);
  lamp.journal.clear();
  const color = { red: 10, green: 200, blue: 30 };
  const shortcut = shortcutFor(lamp.name, { msgKey: 'color', value: color, option: 40 });
  speak(shortcut);
  speak({ ...shortcut });
  await lamp.plugIn();
  await vi.waitFor(() => expect(writesTo(lamp.name)).toHaveLength(1));
  const [write] = writesTo(lamp.name);
  expect(write!.slice(0, 3)).toEqual([
    ['status', 'on'],
    ['brightness', { percentage: 40 }],
    ['color', expect.anything()],
  ]);
});

it.each<[string, Action, [string, unknown][]]>([
  ['Air purifier', { msgKey: 'status', value: 'off' }, [['status', 'off']]],
  [
    'Air purifier',
    { msgKey: 'run_mode', value: 0, option: 2 },
    [
      ['p_level', 2],
      ['run_mode', 0],
    ],
  ],
  [
    'Robot vacuum',
    { msgKey: 'suction', value: 4 },
    [
      ['cleaning', 'on'],
      ['suction', 4],
    ],
  ],
  ['Robot vacuum', { msgKey: 'workingmode', value: 9 }, [['workingmode', 9]]],
])('the %s carries out %j', async (name, action, members) => {
  home.device(name).journal.clear();
  speak(shortcutFor(name, { ...action, value: 77 }));
  speak({ ...shortcutFor(name, action), id: 'constructor' });
  speak(shortcutFor(name, action));
  await vi.waitFor(() => expect(writesTo(name)).toEqual([expect.arrayContaining(members)]));
  expect(writesTo(name)[0]!.slice(0, members.length)).toEqual(members);
  // Waits for the answer. Until then, this command might still arrive after the next one, which the app would then send
  // twice.
  await app.connectionOf(home.device(name).deviceId)!.client!.request();
});

it('starts a scene on a lamp, and switches the lamp on', async () => {
  const lamp = home.device('Bedside lamp');
  lamp.change({ status: 'off' });
  lamp.journal.clear();
  speak(shortcutFor(lamp.name, { msgKey: 'scene', value: 100, option: 30 }));
  await vi.waitFor(() => expect(writesTo(lamp.name)).toHaveLength(2));
  expect(writesTo(lamp.name).map(([first]) => first)).toEqual([
    ['brightness', { percentage: 30 }],
    ['status', 'on'],
  ]);
  expect(lamp.slots.map(({ id }) => id)).toContain(0);
});
