import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { createDeferred } from '#/core/testing/createDeferred';
import { storedTexts } from '#/core/testing/fakeStorage';
import { untilIdle } from '#/core/testing/untilIdle';

// The app has built-in texts, and stores those that it downloads. It shows the texts that it has at once. In the background,
// it asks the server for the current version, and downloads newer texts. One answer is enough until the app's next start.

/** Called for each request to the server. */
const getTranslations = vi.hoisted(() => vi.fn());
/** Called for each warning that the app logs. */
const warnS = vi.hoisted(() => vi.fn());
vi.mock('#/core/requests/appService', () => ({ appService: { getTranslations } }));
vi.mock('#/core/logging/log', () => ({ warnS }));
vi.mock('#/platform/device', () => ({ getPhoneFacts: async () => ({ bundleId: 'com.pelmora.tovra.beta' }) }));
vi.mock('#/platform/storage', () => import('#/core/testing/fakeStorage'));
vi.mock('./tables', async (original) => ({
  ...(await original<object>()),
  localLanguageResources: { de: BUILT_IN, en: BUILT_IN_ENGLISH },
}));

// Only the built-in texts have a "no", which must not be mixed into the other texts here: i18n.ts does that.
const BUILT_IN = { common: { yes: 'built-in text', no: 'built-in text' } };
const BUILT_IN_ENGLISH = { common: { yes: 'built-in English text' } };
const STORED = { common: { yes: 'stored text' } };
const NEW = { common: { yes: 'new text' } };

/** What an earlier run of the app has stored. */
const storedGerman = JSON.stringify({ resource: STORED, language: 'de' });
const storedEnglish = JSON.stringify({ resource: STORED, language: 'en' });

// The beta app shows the texts of the published app, "tovra".
const VERSION_REQUEST = ['tovra', 'index.json'];
const TEXTS_REQUEST = ['tovra', 'de/translations.json'];

/** The server's files by path. */
let server: Record<string, unknown>;
/** All texts that the user has seen since the app's last start, in order. */
let shown: unknown[];
/** Shows the texts of these languages, and waits until the app has asked the server for newer ones. */
let showTexts: (...languages: string[]) => Promise<void>;

beforeEach(async () => {
  vi.useFakeTimers({ toFake: ['Date'] });
  storedTexts.clear();
  server = { 'index.json': { updatedAt: 'v2' }, 'de/translations.json': NEW };
  getTranslations.mockReset().mockImplementation(async (_variant, path) => server[path]);
  warnS.mockReset();
  await startApp();
});
afterEach(() => void vi.useRealTimers());

describe('the stored texts', () => {
  it('are not downloaded again if the server has the same version', async () => {
    store({ texts: storedGerman, version: '"v2"' });

    await showTexts('de');

    expect(shown).toEqual([STORED]);
    expect(getTranslations.mock.calls).toEqual([VERSION_REQUEST]);
    expect(warnS).not.toHaveBeenCalled();
  });

  it.each([
    ['is old', '"v1"'],
    ['is missing', undefined],
    ['is damaged', '"v2'], // lacks the quotation mark at its end
  ])('are shown, and then replaced by the server’s, if their version %s', async (_, version) => {
    store({ texts: storedGerman, version });

    await showTexts('de');

    expect(shown).toEqual([STORED, NEW]);
    expectNewTextsInStorage();
    expect(warnS).not.toHaveBeenCalled();
  });

  it.each([
    ['are missing', undefined],
    ['are damaged', '{"resource":'],
    ['consist only of a language', '{"language":"de"}'],
    ['are in another language', storedEnglish],
  ])('are not shown, but replaced by the server’s, if they %s', async (_, texts) => {
    store({ texts, version: '"v2"' });

    await showTexts('de');

    expect(shown).toEqual([BUILT_IN, NEW]);
    expectNewTextsInStorage();
    expect(warnS).not.toHaveBeenCalled();
  });

  it.each([['<html>'], [undefined], [[]]])('stay the same if the server sends %j', async (response) => {
    store({ texts: storedGerman, version: '"v1"' });
    server['de/translations.json'] = response;

    await showTexts('de');

    expect(shown).toEqual([STORED]);
    expect(storedTexts.get('@TRANSLATIONS')).toBe(storedGerman);
    expect(storedTexts.get('@TRANSLATION_UPDATED_AT')).toBe('"v1"');
    expect(warnS).toHaveBeenCalledOnce();
  });
});

it('downloaded texts are shown at once after a restart, without another download', async () => {
  await showTexts('de');
  await startApp();
  getTranslations.mockClear();

  await showTexts('de');

  expect(shown).toEqual([NEW]);
  expect(getTranslations.mock.calls).toEqual([VERSION_REQUEST]);
});

describe('the app asks for the version', () => {
  it('only once if it shows several languages together', async () => {
    getTranslations.mockRejectedValue(new Error('Network Error'));

    await showTexts('de', 'en', 'de');

    expect(getTranslations.mock.calls).toEqual([VERSION_REQUEST]);
    expect(warnS).toHaveBeenCalledOnce();
  });

  it('again after a failure, but not within a second', async () => {
    getTranslations.mockRejectedValueOnce(new Error('Network Error'));
    await showTexts('de');

    vi.advanceTimersByTime(900);
    await showTexts('de');
    expect(getTranslations.mock.calls).toEqual([VERSION_REQUEST]);

    vi.advanceTimersByTime(200);
    await showTexts('de');
    expect(getTranslations.mock.calls).toEqual([VERSION_REQUEST, VERSION_REQUEST, TEXTS_REQUEST]);
    expect(shown.at(-1)).toEqual(NEW);
  });

  it('not again after an answer, even if it shows another language', async () => {
    await showTexts('de');

    vi.advanceTimersByTime(5000);
    await showTexts('en');

    expect(getTranslations.mock.calls).toEqual([VERSION_REQUEST, TEXTS_REQUEST]);
    expect(shown).toEqual([BUILT_IN, NEW, BUILT_IN_ENGLISH]);
  });

  it('not again while it waits for a slow answer', async () => {
    const answer = createDeferred<object>();
    getTranslations.mockReturnValueOnce(answer.promise);
    await showTexts('de');

    vi.advanceTimersByTime(5000);
    await showTexts('de');
    answer.resolve({ updatedAt: 'v2' });
    await untilIdle();

    expect(getTranslations.mock.calls).toEqual([VERSION_REQUEST, TEXTS_REQUEST]);
    expect(shown).toEqual([BUILT_IN, BUILT_IN, NEW]);
  });
});

/** Stores what an earlier run of the app has left behind. The version is stored as JSON, so it has quotation marks. */
function store({ texts, version }: { texts?: string; version?: string }) {
  if (texts !== undefined) storedTexts.set('@TRANSLATIONS', texts);
  if (version !== undefined) storedTexts.set('@TRANSLATION_UPDATED_AT', version);
}

function expectNewTextsInStorage() {
  expect(JSON.parse(storedTexts.get('@TRANSLATIONS')!)).toEqual({ resource: NEW, language: 'de' });
  expect(storedTexts.get('@TRANSLATION_UPDATED_AT')).toBe('"v2"');
}

/** Starts the app again, without what it had in memory. It reads its storage when it first shows texts. */
async function startApp() {
  vi.resetModules();
  const { translationManager } = await import('./translationManager');
  const { TranslationEvents, translationEventManager } = await import('./translationEventManager');
  shown = [];
  const show = async (language: string) =>
    shown.push(await translationManager.getTranslations(language, false));
  translationEventManager.register(TranslationEvents.UPDATE, () => void show('de'));
  showTexts = async (...languages) => {
    await Promise.all(languages.map(show));
    await untilIdle();
  };
}
