import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { createDeferred } from '#/core/testing/createDeferred';
import { storedTexts } from '#/core/testing/fakeStorage';
import { untilIdle } from '#/core/testing/untilIdle';

// The app has built-in texts, and stores those that it downloads. It shows the texts that it has at once. In the background,
// it asks the server for the current version, and downloads newer texts. One answer is enough until the app's next start.

// Only the built-in texts have a "no". They don't complete the others here, but in i18n.ts.
const BUILT_IN = { common: { yes: 'built-in text', no: 'built-in text' } };
const BUILT_IN_ENGLISH = { common: { yes: 'built-in English text' } };
const STORED = { common: { yes: 'stored text' } };
const NEW = { common: { yes: 'new text' } };

/** What an earlier run of the app has stored. */
const STORED_JSON = JSON.stringify({ resource: STORED, language: 'de' });
// Versions are stored as JSON, so they have quotation marks.
const OLD_VERSION = '"v1"';
const SERVER_VERSION = '"v2"';
const DAMAGED_VERSION = '"v2';
/** The server's files by path. */
const server: Record<string, unknown> = {};

/** Called for each request to the server. */
const getTranslations = vi.hoisted(() => vi.fn());
/** Called for each warning that the app logs. */
const warnS = vi.hoisted(() => vi.fn());

vi.mock('./tables', async (original) => ({
  ...(await original<object>()),
  localLanguageResources: { de: BUILT_IN, en: BUILT_IN_ENGLISH },
}));
vi.mock('#/core/requests/appService', () => ({ appService: { getTranslations } }));
vi.mock('#/core/logging/log', () => ({ warnS }));
vi.mock('#/platform/device', () => ({ getPhoneFacts: async () => ({ bundleId: 'com.pelmora.tovra.beta' }) }));
vi.mock('#/platform/storage', () => import('#/core/testing/fakeStorage'));

// The beta app shows the texts of the published app, "tovra".
const VERSION_REQUEST = ['tovra', 'index.json'];
const TEXTS_REQUEST = ['tovra', 'de/translations.json'];

beforeEach(() => {
  vi.useFakeTimers({ toFake: ['Date'] });
  storedTexts.clear();
  server['index.json'] = { updatedAt: 'v2' };
  server['de/translations.json'] = NEW;
  getTranslations.mockReset().mockImplementation(async (_variant, path) => server[path]);
  warnS.mockReset();
});
afterEach(() => void vi.useRealTimers());

describe('the texts', () => {
  it('aren’t downloaded again if the server has the stored version', async () => {
    store({ texts: STORED_JSON, version: SERVER_VERSION });
    const app = await startApp();

    await app.load('de');

    expect(app.shown).toEqual([STORED]);
    expect(getTranslations.mock.calls).toEqual([VERSION_REQUEST]);
    expect(warnS).not.toHaveBeenCalled();
  });

  it.each([
    ['the stored version is old', { texts: STORED_JSON, version: OLD_VERSION, first: STORED }],
    ['the stored version is missing', { texts: STORED_JSON, version: '', first: STORED }],
    ['the stored version is damaged', { texts: STORED_JSON, version: DAMAGED_VERSION, first: STORED }],
    ['no texts are stored', { texts: '', version: SERVER_VERSION, first: BUILT_IN }],
    ['the stored texts are damaged', { texts: '{"resource":', version: SERVER_VERSION, first: BUILT_IN }],
    ['only a language is stored', { texts: '{"language":"de"}', version: SERVER_VERSION, first: BUILT_IN }],
    [
      'the stored texts are English',
      {
        texts: JSON.stringify({ resource: STORED, language: 'en' }),
        version: SERVER_VERSION,
        first: BUILT_IN,
      },
    ],
  ])('are downloaded, shown and stored if %s', async (_, { texts, version, first }) => {
    store({ texts, version });
    const app = await startApp();

    await app.load('de');

    expect(app.shown).toEqual([first, NEW]);
    expect(JSON.parse(storedTexts.get('@TRANSLATIONS')!)).toEqual({ resource: NEW, language: 'de' });
    expect(storedTexts.get('@TRANSLATION_UPDATED_AT')).toBe(SERVER_VERSION);
    expect(warnS).not.toHaveBeenCalled();
  });

  it('are those of the last download after a restart', async () => {
    await (await startApp()).load('de');
    getTranslations.mockClear();
    const restartedApp = await startApp();

    await restartedApp.load('de');

    expect(restartedApp.shown).toEqual([NEW]);
    expect(getTranslations.mock.calls).toEqual([VERSION_REQUEST]);
  });

  it.each([['<html>'], [undefined], [[]]])('stay the same if the server sends %j', async (response) => {
    store({ texts: STORED_JSON, version: OLD_VERSION });
    server['de/translations.json'] = response;
    const app = await startApp();

    await app.load('de');

    expect(app.shown).toEqual([STORED]);
    expect(storedTexts.get('@TRANSLATIONS')).toBe(STORED_JSON);
    expect(storedTexts.get('@TRANSLATION_UPDATED_AT')).toBe(OLD_VERSION);
    expect(warnS).toHaveBeenCalledOnce();
  });
});

describe('the app asks for the version', () => {
  it('only once if it loads several languages together', async () => {
    getTranslations.mockRejectedValue(new Error('Network Error'));
    const app = await startApp();

    await app.load('de', 'en', 'de');

    expect(getTranslations.mock.calls).toEqual([VERSION_REQUEST]);
    expect(warnS).toHaveBeenCalledOnce();
  });

  it('again after a failure, but not within a second', async () => {
    getTranslations.mockRejectedValueOnce(new Error('Network Error'));
    const app = await startApp();
    await app.load('de');

    vi.advanceTimersByTime(900);
    await app.load('de');
    expect(getTranslations.mock.calls).toEqual([VERSION_REQUEST]);

    vi.advanceTimersByTime(200);
    await app.load('de');
    expect(getTranslations.mock.calls).toEqual([VERSION_REQUEST, VERSION_REQUEST, TEXTS_REQUEST]);
    expect(app.shown.at(-1)).toEqual(NEW);
  });

  it('not again after an answer, even if it loads another language', async () => {
    const app = await startApp();
    await app.load('de');

    vi.advanceTimersByTime(5000);
    await app.load('en');

    expect(getTranslations.mock.calls).toEqual([VERSION_REQUEST, TEXTS_REQUEST]);
    expect(app.shown).toEqual([BUILT_IN, NEW, BUILT_IN_ENGLISH]);
  });

  it('not again while it waits for a slow answer', async () => {
    const answer = createDeferred<object>();
    getTranslations.mockReturnValueOnce(answer.promise);
    const app = await startApp();
    await app.load('de');

    vi.advanceTimersByTime(5000);
    await app.load('de');
    answer.resolve({ updatedAt: 'v2' });
    await untilIdle();

    expect(getTranslations.mock.calls).toEqual([VERSION_REQUEST, TEXTS_REQUEST]);
    expect(app.shown).toEqual([BUILT_IN, BUILT_IN, NEW]);
  });
});

/** Stores what an earlier run of the app has left behind. */
function store({ texts, version }: { texts: string; version: string }) {
  storedTexts.set('@TRANSLATIONS', texts);
  storedTexts.set('@TRANSLATION_UPDATED_AT', version);
}

/** Starts the app again, without what it had in memory. */
async function startApp() {
  vi.resetModules();
  const { translationManager } = await import('./translationManager');
  const { TranslationEvents, translationEventManager } = await import('./translationEventManager');
  const shown: unknown[] = [];
  const show = async (language: string) =>
    shown.push(await translationManager.getTranslations(language, false));
  translationEventManager.register(TranslationEvents.UPDATE, () => void show('de'));
  return {
    /** All texts that the user has seen, in order. */
    shown,
    /** Loads and shows the texts of these languages, and waits until the app has asked the server. */
    async load(...languages: string[]) {
      await Promise.all(languages.map(show));
      await untilIdle();
    },
  };
}
