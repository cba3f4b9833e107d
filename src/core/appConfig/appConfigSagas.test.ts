import type { UnknownAction } from '@reduxjs/toolkit';
import type { Task } from 'redux-saga';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { loggedInSignal } from '../account/accountSlice';
import { appActions, appSlice, getConfig } from '../appSlice';
import { CONFIG_BASE_URL } from '../environment';
import { type FakeResponse, fakeCloud } from '../requests/testing/fakeCloud';
import { dispatch, getState } from '../store/storeAccess';
import { createTestStore } from '../store/testing/createTestStore';
import { appConfigSagas } from './appConfigSagas';
import { builtInAppConfig } from './builtInAppConfig';

/** The app's key-value storage. */
const stored = new Map<string, string>();
/** The paths of the downloaded files that are on the phone when the app starts. */
const existingFiles = new Set<string>();
vi.mock('#/platform/http', () => import('../requests/testing/fakeCloud'));
vi.mock('#/platform/documents', () => ({
  documents: { exists: async (path: string) => existingFiles.has(path) },
}));
vi.mock('#/platform/device', () => ({ getColorScheme: () => 'dark' }));
vi.mock('#/platform/storage', () => ({
  openStorage: () => ({
    getItem: async (key: string) => stored.get(key) ?? null,
    removeItem: async (key: string) => void stored.delete(key),
  }),
}));

const GERMAN_CONFIG = `${CONFIG_BASE_URL}/config.de.json`;
const ENGLISH_CONFIG = `${CONFIG_BASE_URL}/config.en.json`;
const CHOSEN_THEME_KEY = 'tovra-theme-mode';

/** The theme that the app uses while the user has chosen none, because the phone prefers dark colours. */
const defaultTheme = createTheme('2');
const winterTheme = createTheme('winter');
const unavailableTheme = { ...createTheme('summer'), isAvailable: false };
const rain = { id: 13, title: {}, description: {}, soundURL: 'http://host/13.mp3' };

/** The configurations on the asset host, by URL. */
let published: Record<string, unknown>;
let actions: UnknownAction[];
let store: ReturnType<typeof createTestStore>;
let sagas: Task;
beforeEach(() => {
  stored.clear();
  existingFiles.clear();
  published = {};
  actions = [];
  store = createTestStore([appSlice], (action) => actions.push(action));
  fakeCloud.reset();
  fakeCloud.respond.mockImplementation(async ({ url }) => {
    if (!url.endsWith('.json')) return {};
    return url in published ? { body: published[url] } : { status: 404 };
  });
});
afterEach(() => sagas.cancel());

describe('a configuration on the asset host', () => {
  it('is not stored if the app already has this version', async () => {
    published[GERMAN_CONFIG] = { version: builtInAppConfig.version, themes: [winterTheme] };
    await startApp();
    expect(getConfig(getState())).toBe(builtInAppConfig);
  });

  it('replaces the whole configuration if its version differs, even if it is lower', async () => {
    published[GERMAN_CONFIG] = { version: '1.0.0', themes: [], currentSpotlightVersion: 3, newField: true };
    await startApp();
    expect(getConfig(getState())).toEqual(published[GERMAN_CONFIG]);
  });

  it('is stored although a sound is still being downloaded', async () => {
    published[GERMAN_CONFIG] = { version: '2', themes: [], natureSounds: [rain] };
    const respond = fakeCloud.respond.getMockImplementation()!;
    fakeCloud.respond.mockImplementation((request) =>
      request.url.endsWith('.mp3') ? new Promise(() => {}) : respond(request),
    );
    await startApp();
    expect(getConfig(getState()).version).toBe('2');
  });

  it('is read in English if there is none in the app’s language', async () => {
    published[ENGLISH_CONFIG] = { version: '2', themes: [] };
    await startApp();
    expect(fakeCloud.requests).toMatchObject([{ url: GERMAN_CONFIG }, { url: ENGLISH_CONFIG }]);
    expect(getConfig(getState()).version).toBe('2');
  });

  it.each([
    ['is missing', undefined],
    ['is a web page', '<html>'],
    ['has no themes', { version: '2', natureSounds: [rain] }],
  ])('changes nothing if it %s', async (_, content) => {
    if (content) published[GERMAN_CONFIG] = content;
    stored.set(CHOSEN_THEME_KEY, 'winter');

    await startApp();

    expect(getConfig(getState())).toBe(builtInAppConfig);
    expect(fakeCloud.downloads).toEqual({});
    expect(stored.get(CHOSEN_THEME_KEY)).toBe('winter');
  });
});

describe('the files that a configuration names', () => {
  it('are downloaded if they are missing and available, even if the version is the same', async () => {
    existingFiles.add('background2.jpg');
    published[GERMAN_CONFIG] = {
      version: builtInAppConfig.version,
      themes: [
        defaultTheme,
        winterTheme,
        unavailableTheme,
        { ...createTheme('plain'), backgroundImageUrl: undefined },
      ],
      natureSounds: [rain],
    };

    await startApp();

    expect(fakeCloud.downloads).toEqual({
      'backgroundwinter.jpg': 'http://host/winter.png',
      'sound13.mp3': 'http://host/13.mp3',
    });
  });
});

describe('a configuration with a new version', () => {
  beforeEach(() => {
    existingFiles.add('background2.jpg');
    existingFiles.add('backgroundwinter.jpg');
  });

  it('renews the picture of the chosen theme', async () => {
    stored.set(CHOSEN_THEME_KEY, 'winter');
    published[GERMAN_CONFIG] = { version: '2', themes: [defaultTheme, winterTheme] };
    await startApp();
    expect(stored.get(CHOSEN_THEME_KEY)).toBe('winter');
    expect(fakeCloud.downloads).toEqual({ 'backgroundwinter.jpg': 'http://host/winter.png' });
  });

  it.each([
    ['is no longer available', { themes: [defaultTheme, { ...winterTheme, isAvailable: false }] }],
    ['is no longer listed', { themes: [defaultTheme] }],
  ])(
    'replaces a chosen theme that %s by the default theme, and renews its picture',
    async (_, { themes }) => {
      stored.set(CHOSEN_THEME_KEY, 'winter');
      published[GERMAN_CONFIG] = { version: '2', themes };
      await startApp();
      expect(stored.has(CHOSEN_THEME_KEY)).toBe(false);
      expect(fakeCloud.downloads).toEqual({ 'background2.jpg': 'http://host/2.png' });
    },
  );

  it('is accepted without the default theme', async () => {
    published[GERMAN_CONFIG] = { version: '2', themes: [winterTheme] };
    await startApp();
    expect(getConfig(getState()).version).toBe('2');
    expect(fakeCloud.downloads).toEqual({});
  });
});

it('a second login restarts the fetch of the first one, but not that of the app’s start', async () => {
  let sendResponses = () => {};
  const heldResponse = new Promise<FakeResponse>((resolve) => {
    sendResponses = () => resolve({ body: { version: '2', themes: [] } });
  });
  fakeCloud.respond.mockReturnValue(heldResponse);
  await startApp();
  dispatch(loggedInSignal());
  dispatch(loggedInSignal());
  await untilSettled();
  expect(fakeCloud.requests).toHaveLength(3);

  sendResponses();
  await untilSettled();

  // One from the start of the app, and one from the second login.
  expect(actions.filter(appActions.setConfig.match)).toHaveLength(2);
});

function createTheme(id: string) {
  return { id, name: `Theme ${id}`, isAvailable: true, backgroundImageUrl: `http://host/${id}.png` };
}

/** Starts the app in German, and waits until it has read the configuration. */
async function startApp() {
  sagas = store.runSaga(appConfigSagas, () => 'de');
  await untilSettled();
}

async function untilSettled() {
  await new Promise((resolve) => setTimeout(resolve, 20));
}
