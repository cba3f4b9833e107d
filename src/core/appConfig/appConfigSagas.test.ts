import type { Task } from 'redux-saga';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import type { HttpRequest } from '#/platform/http';
import { loggedInSignal } from '../account/accountSlice';
import { appSlice } from '../appSlice';
import { createTestStore } from '../store/testing/createTestStore';
import { DarkTheme } from '../themes/navigationTheme';
import { appConfigSagas } from './appConfigSagas';

/** The files on the asset host, by path without the base address. */
const served = new Map<string, unknown>();
const files = new Map<string, string>();
const storage = new Map<string, string>();
const requests: string[] = [];
/** If set, all requests wait for this promise. */
let gate: Promise<void> | undefined;

const shortPath = (url: string) => new URL(url).pathname.replace('/assets/', '');

vi.mock('#/platform/http', () => ({
  async sendHttp({ url }: HttpRequest) {
    requests.push(shortPath(url));
    await gate;
    const content = served.get(shortPath(url));
    return {
      status: content === undefined ? 404 : 200,
      headers: {},
      body: new TextEncoder().encode(JSON.stringify(content)),
    };
  },
  async downloadFile({ url }: HttpRequest, path: string) {
    if (!url.startsWith('http')) throw new Error('Network Error');
    if (url.endsWith('endless.mp3')) return new Promise(() => {});
    files.set(path, shortPath(url));
    return { status: 200, bytes: 1 };
  },
}));
vi.mock('#/platform/documents', () => ({ documents: { exists: async (path: string) => files.has(path) } }));
vi.mock('#/platform/device', () => ({ getColorScheme: () => 'dark' }));
vi.mock('#/platform/storage', () => ({
  openStorage: () => ({
    getItem: async (key: string) => storage.get(key) ?? null,
    removeItem: async (key: string) => void storage.delete(key),
  }),
}));

const picture = (name: string) => `http://host/assets/${name}`;
const theme = (id: string, isAvailable = true) => ({
  id,
  name: `Theme ${id}`,
  isAvailable,
  backgroundImageUrl: picture(`${id}.png`),
});
const sound = (id: unknown) => ({
  id,
  title: { de: 'Regen', en: 'Rain' },
  description: { de: 'Regen', en: 'Rain' },
  soundURL: picture(`${id}.mp3`),
  thumbnailURL: picture(`${id}.png`),
});

let run: Task;

async function start(language = 'de') {
  const store = createTestStore([appSlice]);
  const initial = store.getState().app.config;
  run = store.runSaga(appConfigSagas, () => language);
  const settled = () => new Promise((resolve) => setTimeout(resolve, 20));
  await settled();
  return { store, initial, settled, config: () => store.getState().app.config };
}

beforeEach(() => {
  for (const map of [served, files, storage]) map.clear();
  requests.length = 0;
  gate = undefined;
});
afterEach(() => run.cancel());

it('stores no configuration of the same version, but downloads missing files', async () => {
  files.set('background2.jpg', 'old');
  served.set('config.de.json', {
    version: '1.1.9',
    themes: [theme('2'), theme('5'), theme('6', false), { ...theme('7'), backgroundImageUrl: undefined }],
    natureSounds: [sound(13)],
  });
  const { initial, config } = await start();
  expect(config()).toBe(initial);
  expect(Object.fromEntries(files)).toEqual({
    'background2.jpg': 'old',
    'background5.jpg': '5.png',
    'sound13.mp3': '13.mp3',
  });
});

it.each([
  ['keeps a choice that is still offered', '5', [theme('2'), theme('5')], '5', 'background5.jpg'],
  [
    'forgets a choice that is no longer offered',
    '5',
    [theme('2'), theme('5', false)],
    undefined,
    'background2.jpg',
  ],
  ['accepts a list without the default themes', '7', [theme('5')], undefined, undefined],
])(
  '%s, and downloads the current picture again if the version differs',
  async (_case, chosen, themes, left, renewed) => {
    storage.set('tovra-theme-mode', chosen);
    const existing = ['background2.jpg', 'background5.jpg'];
    for (const file of existing) files.set(file, 'old');
    served.set('config.de.json', { version: '1.0.0', themes, currentSpotlightVersion: 3, brandNew: true });
    const { config } = await start();
    expect(config()).toMatchObject({ version: '1.0.0', currentSpotlightVersion: 3, brandNew: true });
    expect(config().customColors).toBeUndefined();
    expect(storage.get('tovra-theme-mode')).toBe(left);
    expect(existing.filter((file) => files.get(file) !== 'old')).toEqual(renewed ? [renewed] : []);
  },
);

it('shows new content while a sound is still loading', async () => {
  served.set('config.de.json', { version: '2', themes: [], natureSounds: [sound('endless')] });
  expect((await start()).config().version).toBe('2');
});

it('uses the English file if there is none for the current language', async () => {
  served.set('config.en.json', { version: '2', themes: [] });
  expect((await start()).config().version).toBe('2');
  expect(requests).toEqual(['config.de.json', 'config.en.json']);
});

it.each([
  ['nothing', undefined],
  ['a page of text', '<html>'],
  ['no theme list', { version: '2', natureSounds: [sound(1)] }],
])('changes nothing when the host has %s', async (_case, content) => {
  storage.set('tovra-theme-mode', '5');
  if (content) served.set('config.de.json', content);
  const { initial, config } = await start();
  expect(config()).toBe(initial);
  expect(files.size + storage.size).toBe(1);
});

/** Invalid colours, with which no screen could be rendered. */
const oddColors = { primary: '#FFFFF', card: '', accent: 'red', button: { text: '#12345G' } };

it('leaves out harmful entries, and completes partial ones', async () => {
  served.set('config.de.json', {
    version: '2',
    themes: [
      theme('../../../secrets'),
      { id: '3', isDark: true, colors: { ...oddColors, text: '#ABCDEF', size: { m: 9 } } },
      'x',
    ],
    natureSounds: [sound('../../x'), { id: 4, title: { en: 'Rain' }, soundURL: picture('4.mp3') }],
    customColors: 'red',
    spotlightProducts: [{ id: 1 }, { id: 2, title: 'T', description: 'D', imageURL: picture('t.png') }],
  });
  const { config } = await start();
  expect([...files.keys()]).toEqual(['sound4.mp3']);
  expect(config().natureSounds).toMatchObject([{ title: { en: 'Rain', de: '' }, thumbnailURL: '' }]);
  expect(config().themes).toMatchObject([
    { id: '3', colors: { ...DarkTheme, text: '#ABCDEF', size: { ...DarkTheme.size, m: 9 } } },
  ]);
  expect(config().customColors).toBeUndefined();
  expect(config().spotlightProducts?.map(({ id }) => id)).toEqual([2]);
});

it('treats null as a missing field', async () => {
  const label = { en: 'Warm', de: 'Warm' };
  const content = {
    customTemperatures: [{ id: 1, kelvin: 2700, label, g95: null }],
    spotlightProducts: [{ id: 2, title: 'T', description: 'D', imageURL: picture('t.png'), shopURL: null }],
    devicesMapping: [
      { productId: 'x', discoveryName: label, deviceName: 'X', manufacturer: 'M', label: 'L', uri: null },
    ],
  };
  served.set('config.de.json', { version: '2', themes: [], webViewUrl: null, ...content });
  const { config } = await start();
  const { customTemperatures, spotlightProducts, devicesMapping } = config();
  expect([customTemperatures, spotlightProducts, devicesMapping].map((list) => list?.length)).toEqual([
    1, 1, 1,
  ]);
});

it('runs again after a login, and another login cancels that run but not the first one', async () => {
  let open = () => {};
  gate = new Promise((resolve) => {
    open = resolve;
  });
  const { store, settled } = await start();
  store.dispatch(loggedInSignal());
  store.dispatch(loggedInSignal());
  await settled();
  const stored = vi.fn();
  store.subscribe(stored);
  served.set('config.de.json', { version: '2', themes: [] });
  open();
  await settled();
  expect(requests).toHaveLength(3);
  expect(stored).toHaveBeenCalledTimes(2);
});
