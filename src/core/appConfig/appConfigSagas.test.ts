import { beforeEach, describe, expect, it, vi } from 'vitest';
import { loggedInSignal } from '../account/accountSlice';
import { appSlice, getConfig } from '../appSlice';
import { CONFIG_BASE_URL } from '../environment';
import * as failedRuns from '../failedRuns';
import { type FakeResponse, fakeCloud } from '../requests/testing/fakeCloud';
import { dispatch, getState } from '../store/storeAccess';
import { createTestStore } from '../store/testing/createTestStore';
import { createDeferred } from '../testing/createDeferred';
import { storedTexts } from '../testing/fakeStorage';
import { untilIdle } from '../testing/untilIdle';
import { appConfigSagas } from './appConfigSagas';
import { builtInAppConfig } from './builtInAppConfig';

/*
 * When the app starts and after each login, it looks for a newer configuration on the asset host: themes, sounds and
 * other content. These tests use a German phone that prefers dark colours.
 */

const filesOnPhone = new Set<string>();
vi.mock('#/platform/http', () => import('../requests/testing/fakeCloud'));
vi.mock('#/platform/documents', () => ({
  documents: { exists: async (path: string) => filesOnPhone.has(path) },
}));
vi.mock('#/platform/storage', () => import('../testing/fakeStorage'));
vi.mock('#/platform/device', () => ({ getColorScheme: () => 'dark' }));

const GERMAN = `${CONFIG_BASE_URL}/config.de.json`;
const ENGLISH = `${CONFIG_BASE_URL}/config.en.json`;
/** The storage key for the id of the theme that the user has chosen. */
const CHOSEN_THEME = 'tovra-theme-mode';

const winterTheme = createTheme('winter');
/** The dark theme, whose id is 2. It is the default theme of this phone. */
const defaultTheme = createTheme('2');
const rain = { id: 13, title: {}, description: {}, soundURL: 'http://host/13.mp3' };

/** The configurations on the asset host, by URL. */
let published: Record<string, unknown>;
beforeEach(() => {
  storedTexts.clear();
  filesOnPhone.clear();
  published = {};
  fakeCloud.reset();
  fakeCloud.respond.mockImplementation(async ({ url }) => {
    if (!url.endsWith('.json')) return {};
    return url in published ? { body: published[url] } : { status: 404 };
  });
});

describe('a configuration on the asset host', () => {
  it('is not stored if the app already has this version', async () => {
    published[GERMAN] = { version: builtInAppConfig.version, themes: [winterTheme] };
    await startApp();
    expect(getConfig(getState())).toBe(builtInAppConfig);
  });

  it('replaces the whole configuration if its version differs, even if it is lower', async () => {
    published[GERMAN] = { version: '1.0.0', themes: [], currentSpotlightVersion: 3, newField: true };
    await startApp();
    expect(getConfig(getState())).toEqual(published[GERMAN]);
  });

  it('is stored while its sounds are still being downloaded', async () => {
    const configuration = { version: 'new', themes: [], natureSounds: [rain] };
    const neverFinished = new Promise<never>(() => {});
    fakeCloud.respond.mockImplementation(async ({ url }) =>
      url === rain.soundURL ? neverFinished : { body: configuration },
    );

    await startApp();

    expect(fakeCloud.requests).toMatchObject([{ url: GERMAN }, { url: rain.soundURL }]);
    expect(getConfig(getState()).version).toBe('new');
  });

  it('is read in English if there is none in the app’s language', async () => {
    published[ENGLISH] = { version: 'new', themes: [] };
    await startApp();
    expect(fakeCloud.requests).toMatchObject([{ url: GERMAN }, { url: ENGLISH }]);
    expect(getConfig(getState()).version).toBe('new');
  });

  it.each([
    ['is a web page', { [GERMAN]: '<html>' }],
    ['has no themes', { [GERMAN]: { version: 'new', natureSounds: [rain] } }],
    ['is missing', {}],
  ])('changes nothing if it %s', async (_, files) => {
    published = files;
    storedTexts.set(CHOSEN_THEME, 'winter');

    await startApp();

    expect(getConfig(getState())).toBe(builtInAppConfig);
    expect(fakeCloud.downloads).toEqual({});
    expect(storedTexts.get(CHOSEN_THEME)).toBe('winter');
  });
});

it('the app requests no configuration if its last runs have crashed, because that may be the cause', async () => {
  // The app reads the number of crashes only once in a run, so these tests can't store it.
  vi.spyOn(failedRuns, 'isInSafeMode').mockResolvedValueOnce(true);
  await startApp();
  expect(fakeCloud.requests).toEqual([]);
});

describe('the pictures and sounds of a configuration', () => {
  it('are downloaded if the phone lacks them, even if the version is the same', async () => {
    filesOnPhone.add('background2.jpg'); // the picture of the default theme
    published[GERMAN] = {
      version: builtInAppConfig.version,
      themes: [defaultTheme, winterTheme],
      natureSounds: [rain],
    };

    await startApp();

    expect(fakeCloud.downloads).toEqual({
      'backgroundwinter.jpg': 'http://host/winter.png',
      'sound13.mp3': 'http://host/13.mp3',
    });
  });

  it('are not downloaded for a theme that is unavailable or has no picture', async () => {
    published[GERMAN] = {
      version: builtInAppConfig.version,
      themes: [
        { ...createTheme('summer'), isAvailable: false },
        { ...createTheme('plain'), backgroundImageUrl: undefined },
      ],
    };
    await startApp();
    expect(fakeCloud.downloads).toEqual({});
  });
});

describe('a configuration with a new version', () => {
  beforeEach(() => {
    // The pictures of both themes are on the phone, so a download means that one is renewed.
    filesOnPhone.add('background2.jpg');
    filesOnPhone.add('backgroundwinter.jpg');
  });

  it('renews the picture of the chosen theme', async () => {
    storedTexts.set(CHOSEN_THEME, 'winter');
    published[GERMAN] = { version: 'new', themes: [defaultTheme, winterTheme] };
    await startApp();
    expect(storedTexts.get(CHOSEN_THEME)).toBe('winter');
    expect(fakeCloud.downloads).toEqual({ 'backgroundwinter.jpg': 'http://host/winter.png' });
  });

  it.each([
    ['available', { themes: [defaultTheme, { ...winterTheme, isAvailable: false }] }],
    ['listed', { themes: [defaultTheme] }],
  ])('returns to the default theme if the chosen one is no longer %s', async (_, { themes }) => {
    storedTexts.set(CHOSEN_THEME, 'winter');
    published[GERMAN] = { version: 'new', themes };
    await startApp();
    expect(storedTexts.has(CHOSEN_THEME)).toBe(false);
    expect(fakeCloud.downloads).toEqual({ 'background2.jpg': 'http://host/2.png' });
  });

  it('renews no picture if it lacks the default theme, which is in use', async () => {
    published[GERMAN] = { version: 'new', themes: [winterTheme] };
    await startApp();
    expect(getConfig(getState()).version).toBe('new');
    expect(fakeCloud.downloads).toEqual({});
  });
});

it('the response to a login is ignored if the user has logged in again', async () => {
  await startApp();
  const firstLogin = await logInWithSlowResponse();
  const secondLogin = await logInWithSlowResponse();

  secondLogin.resolve({ body: { version: 'from second login', themes: [] } });
  await untilIdle();
  firstLogin.resolve({ body: { version: 'from first login', themes: [] } });
  await untilIdle();

  expect(getConfig(getState()).version).toBe('from second login');
});

function createTheme(id: string) {
  return { id, name: `Theme ${id}`, isAvailable: true, backgroundImageUrl: `http://host/${id}.png` };
}

/** Starts the app in German, and waits until it has read the configuration. */
async function startApp() {
  const store = createTestStore([appSlice]);
  store.runSaga(appConfigSagas, () => 'de');
  await untilIdle();
}

/** Logs in. The asset host responds only when the test calls `resolve`. */
async function logInWithSlowResponse() {
  const response = createDeferred<FakeResponse>();
  fakeCloud.respond.mockReturnValueOnce(response.promise);
  dispatch(loggedInSignal());
  await untilIdle();
  return response;
}
