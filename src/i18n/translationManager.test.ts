import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { createDeferred } from '#/core/testing/createDeferred';
import { storedTexts } from '#/core/testing/fakeStorage';
import { untilIdle } from '#/core/testing/untilIdle';

// The app has built-in texts, and stores those that it downloads. It shows the texts that it has at once. In the background,
// it asks the server for the current version, and downloads newer texts. One answer is enough until the app's next start.

const getTranslations = vi.hoisted(() => vi.fn());
const warnS = vi.hoisted(() => vi.fn());
vi.mock('#/core/requests/appService', () => ({ appService: { getTranslations } }));
vi.mock('#/core/logging/log', () => ({ warnS }));
vi.mock('#/platform/device', () => ({ getPhoneFacts: async () => ({ bundleId: 'com.pelmora.tovra.beta' }) }));
vi.mock('#/platform/storage', () => import('#/core/testing/fakeStorage'));

const { BUILT_IN, BUILT_IN_ENGLISH } = vi.hoisted(() => ({
  // Only these texts have a "no", which must not be mixed into the other texts here: i18n.ts does that.
  BUILT_IN: { common: { yes: 'built-in text', no: 'built-in text' } },
  BUILT_IN_ENGLISH: { common: { yes: 'built-in English text' } },
}));
vi.mock('./tables', async (original) => ({
  ...(await original<object>()),
  localLanguageResources: { de: BUILT_IN, en: BUILT_IN_ENGLISH },
}));
const NEW = { common: { yes: 'new text' } };

/** The server's files by path. */
let server: Record<string, unknown>;

beforeEach(() => {
  vi.useFakeTimers({ toFake: ['Date'] });
  storedTexts.clear();
  server = { 'index.json': { updatedAt: 'v2' }, 'de/translations.json': NEW };
  getTranslations.mockReset().mockImplementation(async (_variant, path) => server[path]);
  warnS.mockReset();
});
afterEach(() => void vi.useRealTimers());

/**
 * Starts the app, or starts it again without what it had in memory. It shows the texts of these languages, and has asked the
 * server for newer ones.
 */
async function startApp(...languages: string[]) {
  vi.resetModules();
  const { translationManager } = await import('./translationManager');
  const { TranslationEvents, translationEventManager } = await import('./translationEventManager');
  /** All texts that the user has seen since this start, in order. */
  const shown: unknown[] = [];
  const show = async (language: string) =>
    shown.push(await translationManager.getTranslations(language, false));
  translationEventManager.register(TranslationEvents.UPDATE, () => void show('de'));

  async function showTexts(language: string) {
    await show(language);
    await untilIdle();
  }
  await Promise.all(languages.map(showTexts));
  return { shown, showTexts };
}

const listRequests = () => getTranslations.mock.calls.map(([_variant, path]) => path);

it('the beta app gets the texts of the published app', async () => {
  await startApp('de');

  expect(getTranslations.mock.calls).toEqual([
    ['tovra', 'index.json'],
    ['tovra', 'de/translations.json'],
  ]);
});

describe('the stored texts', () => {
  const STORED = { common: { yes: 'stored text' } };
  // What an earlier run of the app has stored. Everything is stored as JSON, so a version has quotation marks: '"v2"'.
  const STORED_GERMAN = JSON.stringify({ resource: STORED, language: 'de' });
  const STORED_ENGLISH = JSON.stringify({ resource: STORED, language: 'en' });

  it('are not downloaded again if the server has the same version', async () => {
    store({ texts: STORED_GERMAN, version: '"v2"' });

    const { shown } = await startApp('de');

    expect(shown).toEqual([STORED]);
    expect(listRequests()).toEqual(['index.json']);
    expect(warnS).not.toHaveBeenCalled();
  });

  it.each([
    ['is old', { version: '"v1"' }],
    ['is missing', { version: undefined }],
    ['is damaged', { version: '"v2' }], // without the last quotation mark
  ])('are shown, and then replaced by the server’s, if their version %s', async (_, { version }) => {
    store({ texts: STORED_GERMAN, version });

    const { shown } = await startApp('de');

    expect(shown).toEqual([STORED, NEW]);
    expectNewTextsInStorage();
    expect(warnS).not.toHaveBeenCalled();
  });

  it.each([
    ['are missing', { texts: undefined }],
    ['are damaged', { texts: '{"resource":' }],
    ['consist only of a language', { texts: '{"language":"de"}' }],
    ['are in another language', { texts: STORED_ENGLISH }],
  ])('are not shown, but replaced by the server’s, if they %s', async (_, { texts }) => {
    store({ texts, version: '"v2"' });

    const { shown } = await startApp('de');

    expect(shown).toEqual([BUILT_IN, NEW]);
    expectNewTextsInStorage();
    expect(warnS).not.toHaveBeenCalled();
  });

  it.each([['<html>'], [undefined], [[]]])('stay the same if the server sends %j', async (response) => {
    store({ texts: STORED_GERMAN, version: '"v1"' });
    server['de/translations.json'] = response;

    const { shown } = await startApp('de');

    expect(shown).toEqual([STORED]);
    expect(storedTexts.get('@TRANSLATIONS')).toBe(STORED_GERMAN);
    expect(storedTexts.get('@TRANSLATION_UPDATED_AT')).toBe('"v1"');
    expect(warnS).toHaveBeenCalledOnce();
  });

  function store({ texts, version }: { texts: string | undefined; version: string | undefined }) {
    if (texts) storedTexts.set('@TRANSLATIONS', texts);
    if (version) storedTexts.set('@TRANSLATION_UPDATED_AT', version);
  }

  function expectNewTextsInStorage() {
    expect(JSON.parse(storedTexts.get('@TRANSLATIONS')!)).toEqual({ resource: NEW, language: 'de' });
    expect(storedTexts.get('@TRANSLATION_UPDATED_AT')).toBe('"v2"');
  }
});

describe('the app asks for the version', () => {
  it('only once if it shows several languages together', async () => {
    getTranslations.mockRejectedValue(new Error('Network Error'));

    await startApp('de', 'en', 'de');

    expect(listRequests()).toEqual(['index.json']);
    expect(warnS).toHaveBeenCalledOnce();
  });

  it('again after a failure, but not within a second', async () => {
    getTranslations.mockRejectedValueOnce(new Error('Network Error'));
    const { showTexts, shown } = await startApp('de');

    vi.advanceTimersByTime(900);
    await showTexts('de');
    expect(listRequests()).toEqual(['index.json']);

    vi.advanceTimersByTime(200);
    await showTexts('de');
    expect(listRequests()).toEqual(['index.json', 'index.json', 'de/translations.json']);
    expect(shown.at(-1)).toEqual(NEW);
  });

  it('not again after an answer, even if it shows another language', async () => {
    const { showTexts, shown } = await startApp('de');

    vi.advanceTimersByTime(5000);
    await showTexts('en');

    expect(listRequests()).toEqual(['index.json', 'de/translations.json']);
    expect(shown).toEqual([BUILT_IN, NEW, BUILT_IN_ENGLISH]);
  });

  it('not again while it waits for a slow answer', async () => {
    const answer = createDeferred<object>();
    getTranslations.mockReturnValueOnce(answer.promise);
    const { showTexts, shown } = await startApp('de');

    vi.advanceTimersByTime(5000);
    await showTexts('de');
    answer.resolve({ updatedAt: 'v2' });
    await untilIdle();

    expect(listRequests()).toEqual(['index.json', 'de/translations.json']);
    expect(shown).toEqual([BUILT_IN, BUILT_IN, NEW]);
  });
});
