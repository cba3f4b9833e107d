import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { createDeferred } from '#/core/testing/createDeferred';
import { storedTexts } from '#/core/testing/fakeStorage';
import { untilIdle } from '#/core/testing/untilIdle';
import { localLanguageResources } from './tables';

/*
 * The app shows the texts that it has: those of the last download, or the built-in ones. In the background, it asks the
 * translation server for its version (`index.json`), and downloads the texts if they have changed.
 */

vi.mock('#/platform/storage', () => import('#/core/testing/fakeStorage'));
vi.mock('#/platform/device', () => ({
  getPhoneFacts: async () => ({ bundleId: 'com.pelmora.tovra.beta' }),
  getPreferredLocales: () => ['de-DE'],
}));
const reportWarning = vi.hoisted(() => vi.fn());
vi.mock('#/core/logging/log', () => ({ warnS: reportWarning }));
/** Requests a file from the translation server. */
const requestFile = vi.hoisted(() => vi.fn());
vi.mock('#/core/requests/appService', () => ({ appService: { getTranslations: requestFile } }));

const builtInTexts = localLanguageResources.de;
const storedGermanTexts = { common: { yes: 'Ja!' } };
const newTexts = { common: { yes: 'Jawohl' } };

// What the phone has stored, as JSON.
const STORED_GERMAN = JSON.stringify({ resource: storedGermanTexts, language: 'de' });
const STORED_ENGLISH = JSON.stringify({ resource: { common: { yes: 'Yes' } }, language: 'en' });
const OLD_VERSION = '"v1"';
const CURRENT_VERSION = '"v2"';

/** The files on the translation server, by path. */
let served: Record<string, unknown>;
beforeEach(() => {
  vi.useFakeTimers({ toFake: ['Date'] });
  storedTexts.clear();
  reportWarning.mockClear();
  served = { 'index.json': { updatedAt: 'v2' }, 'de/translations.json': newTexts };
  requestFile.mockReset().mockImplementation(async (_app, path: string) => served[path]);
});
afterEach(() => void vi.useRealTimers());

describe('stored texts', () => {
  it('are shown without a download if the server has the same version', async () => {
    store({ texts: STORED_GERMAN, version: CURRENT_VERSION });
    const app = await startApp();

    expect(await app.getTexts('de')).toEqual(storedGermanTexts);
    await untilIdle();

    expect(requestedFiles()).toEqual(['index.json']);
    expect(app.onNewTexts).not.toHaveBeenCalled();
    expect(reportWarning).not.toHaveBeenCalled();
  });

  it.each([
    ['are missing', { texts: '', version: '', shownAtFirst: builtInTexts }],
    ['are older', { texts: STORED_GERMAN, version: OLD_VERSION, shownAtFirst: storedGermanTexts }],
    ['have no readable version', { texts: STORED_GERMAN, version: '"v2', shownAtFirst: storedGermanTexts }],
    [
      'are in another language',
      { texts: STORED_ENGLISH, version: CURRENT_VERSION, shownAtFirst: builtInTexts },
    ],
    ['are damaged', { texts: '{"resource":', version: CURRENT_VERSION, shownAtFirst: builtInTexts }],
    [
      'contain only a language',
      { texts: '{"language":"de"}', version: CURRENT_VERSION, shownAtFirst: builtInTexts },
    ],
  ])('are replaced in the background if they %s', async (_, { texts, version, shownAtFirst }) => {
    store({ texts, version });
    const app = await startApp();

    expect(await app.getTexts('de')).toEqual(shownAtFirst);
    await untilIdle();

    expect(requestedFiles()).toEqual(['index.json', 'de/translations.json']);
    expect(app.onNewTexts).toHaveBeenCalledOnce();
    expect(reportWarning).not.toHaveBeenCalled();
    expect(JSON.parse(storedTexts.get('@TRANSLATIONS')!)).toEqual({ resource: newTexts, language: 'de' });
    expect(storedTexts.get('@TRANSLATION_UPDATED_AT')).toBe(CURRENT_VERSION);
  });

  it('are those of the last download after a restart', async () => {
    const app = await startApp();
    await app.getTexts('de');
    await untilIdle();
    requestFile.mockClear();

    const restarted = await startApp();
    expect(await restarted.getTexts('de')).toEqual(newTexts);
    await untilIdle();
    expect(requestedFiles()).toEqual(['index.json']);
  });

  it.each(['<html>', undefined, []])('are kept if the server sends %j in place of texts', async (sent) => {
    store({ texts: STORED_GERMAN });
    served['de/translations.json'] = sent;
    const app = await startApp();

    await app.getTexts('de');
    await untilIdle();

    expect(storedTexts.get('@TRANSLATIONS')).toBe(STORED_GERMAN);
    expect(storedTexts.has('@TRANSLATION_UPDATED_AT')).toBe(false);
    expect(app.onNewTexts).not.toHaveBeenCalled();
    expect(reportWarning).toHaveBeenCalledOnce();
  });
});

describe('the app asks the server for its version', () => {
  it('only once if several languages are loaded together', async () => {
    requestFile.mockRejectedValue(new Error('Network Error'));
    const app = await startApp();
    await Promise.all([app.getTexts('de'), app.getTexts('en'), app.getTexts('de')]);
    await untilIdle();
    expect(requestedFiles()).toEqual(['index.json']);
    expect(reportWarning).toHaveBeenCalledOnce();
  });

  it('again if the first request has failed more than a second ago', async () => {
    requestFile.mockRejectedValueOnce(new Error('Network Error'));
    const app = await startApp();
    await app.getTexts('de');
    await untilIdle();
    expect(app.onNewTexts).not.toHaveBeenCalled();

    vi.setSystemTime(Date.now() + 1001);
    await app.getTexts('de');
    await untilIdle();
    expect(app.onNewTexts).toHaveBeenCalledOnce();
  });

  it('no more after an answer, even for another language', async () => {
    const app = await startApp();
    await app.getTexts('de');
    await untilIdle();
    requestFile.mockClear();

    vi.setSystemTime(Date.now() + 1001);
    expect(await app.getTexts('en')).toEqual(localLanguageResources.en);
    await untilIdle();
    expect(requestFile).not.toHaveBeenCalled();
  });

  it('no second time while it still waits for the answer', async () => {
    const slowAnswer = createDeferred<unknown>();
    requestFile.mockReturnValueOnce(slowAnswer.promise);
    const app = await startApp();
    await app.getTexts('de');

    vi.setSystemTime(Date.now() + 5000);
    await app.getTexts('de');
    slowAnswer.resolve(served['index.json']);
    await untilIdle();

    expect(requestedFiles()).toEqual(['index.json', 'de/translations.json']);
    expect(app.onNewTexts).toHaveBeenCalledOnce();
  });
});

function store({ texts, version }: { texts: string; version?: string }) {
  storedTexts.set('@TRANSLATIONS', texts);
  if (version !== undefined) storedTexts.set('@TRANSLATION_UPDATED_AT', version);
}

/** Starts the app on a German phone. `onNewTexts` is called when newer texts were downloaded. */
async function startApp() {
  vi.resetModules();
  const { translationManager } = await import('./translationManager');
  const { TranslationEvents, translationEventManager } = await import('./translationEventManager');
  const onNewTexts = vi.fn();
  translationEventManager.register(TranslationEvents.UPDATE, onNewTexts);
  const getTexts = (language: string) => translationManager.getTranslations(language, false);
  return { getTexts, onNewTexts };
}

function requestedFiles() {
  return requestFile.mock.calls.map(([, path]) => path);
}
