import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { localLanguageResources } from './tables';

const stored = new Map<string, string>();
vi.mock('#/core/appStorage', () => ({
  appAsyncStorage: {
    getItem: async (key: string) => stored.get(key) ?? null,
    setItem: async (key: string, value: string) => void stored.set(key, value),
  },
}));
vi.mock('#/platform/device', () => ({
  getPhoneFacts: async () => ({ bundleId: 'com.pelmora.tovra.beta' }),
  getPreferredLocales: () => ['de-DE'],
}));
const warnS = vi.hoisted(() => vi.fn());
vi.mock('#/core/logging/log', () => ({ warnS }));
/** Requests a file from the translation server. */
const requestFile = vi.hoisted(() => vi.fn());
vi.mock('#/core/requests/appService', () => ({ appService: { getTranslations: requestFile } }));

const builtInTexts = localLanguageResources.de;
const cachedTexts = { common: { yes: 'Ja!' } };
const GERMAN_CACHE = JSON.stringify({ resource: cachedTexts, language: 'de' });
const ENGLISH_CACHE = JSON.stringify({ resource: { common: { yes: 'Yes' } }, language: 'en' });
const newTexts = { common: { yes: 'Jawohl' } };

/** The files on the translation server, by path. */
let served: Record<string, unknown>;
beforeEach(() => {
  // Only the clock is simulated, because the app must not check the server more than once a second.
  vi.useFakeTimers({ toFake: ['Date'] });
  stored.clear();
  warnS.mockClear();
  served = { 'index.json': { updatedAt: 'v2' }, 'de/translations.json': newTexts };
  requestFile.mockReset().mockImplementation(async (_variant, path: string) => {
    if (served[path] === undefined) throw new Error('Network Error');
    return served[path];
  });
});
afterEach(() => void vi.useRealTimers());

describe('cached texts', () => {
  it('are provided without a download if the server has no newer ones', async () => {
    stored.set('@TRANSLATIONS', GERMAN_CACHE);
    stored.set('@TRANSLATION_UPDATED_AT', '"v2"');
    const app = await startApp();

    expect(await app.getTexts('de')).toEqual(cachedTexts);
    await untilChecked();

    expect(requestedFiles()).toEqual(['index.json']);
    expect(app.onUpdate).not.toHaveBeenCalled();
    expect(warnS).not.toHaveBeenCalled();
  });

  it.each([
    ['are missing', { texts: '', version: '', shownAtFirst: builtInTexts }],
    ['are older', { texts: GERMAN_CACHE, version: '"v1"', shownAtFirst: cachedTexts }],
    ['are in another language', { texts: ENGLISH_CACHE, version: '"v2"', shownAtFirst: builtInTexts }],
    ['are damaged', { texts: '{"resource":', version: '"v2"', shownAtFirst: builtInTexts }],
    ['contain no table', { texts: '{"language":"de"}', version: '"v2"', shownAtFirst: builtInTexts }],
    ['have a damaged version', { texts: GERMAN_CACHE, version: 'v2', shownAtFirst: cachedTexts }],
  ])(
    'are replaced by a download in the background if they %s',
    async (_, { texts, version, shownAtFirst }) => {
      stored.set('@TRANSLATIONS', texts);
      stored.set('@TRANSLATION_UPDATED_AT', version);
      const app = await startApp();

      expect(await app.getTexts('de')).toEqual(shownAtFirst);
      await untilChecked();

      expect(requestedFiles()).toEqual(['index.json', 'de/translations.json']);
      expect(app.onUpdate).toHaveBeenCalledOnce();
      expect(warnS).not.toHaveBeenCalled();
      expect(JSON.parse(stored.get('@TRANSLATIONS')!)).toEqual({ resource: newTexts, language: 'de' });
      expect(stored.get('@TRANSLATION_UPDATED_AT')).toBe('"v2"');
    },
  );

  it('are those of the last download after a restart', async () => {
    await (await startApp()).getTexts('de');
    await untilChecked();
    requestFile.mockClear();

    expect(await (await startApp()).getTexts('de')).toEqual(newTexts);
    await untilChecked();
    expect(requestedFiles()).toEqual(['index.json']);
  });

  it.each(['<html>', undefined, []])('are kept if the server sends %j as a table', async (sent) => {
    stored.set('@TRANSLATIONS', GERMAN_CACHE);
    served['de/translations.json'] = sent;
    const app = await startApp();

    await app.getTexts('de');
    await untilChecked();

    expect(stored.get('@TRANSLATIONS')).toBe(GERMAN_CACHE);
    expect(stored.has('@TRANSLATION_UPDATED_AT')).toBe(false);
    expect(app.onUpdate).not.toHaveBeenCalled();
    expect(warnS).toHaveBeenCalledOnce();
  });
});

describe('the server is checked for new texts', () => {
  it('only once if several languages are loaded together', async () => {
    served = {};
    const app = await startApp();
    await Promise.all([app.getTexts('de'), app.getTexts('en'), app.getTexts('de')]);
    await untilChecked();
    expect(requestFile).toHaveBeenCalledOnce();
    expect(warnS).toHaveBeenCalledOnce();
  });

  it('again a second after a failure', async () => {
    requestFile.mockRejectedValueOnce(new Error('Network Error'));
    const app = await startApp();
    await app.getTexts('de');
    await untilChecked();
    expect(app.onUpdate).not.toHaveBeenCalled();

    vi.setSystemTime(Date.now() + 1001);
    await app.getTexts('de');
    await untilChecked();
    expect(app.onUpdate).toHaveBeenCalledOnce();
  });

  it('no more after it has answered, even for another language', async () => {
    const app = await startApp();
    await app.getTexts('de');
    await untilChecked();

    vi.setSystemTime(Date.now() + 1001);
    expect(await app.getTexts('en')).toEqual(localLanguageResources.en);
    await untilChecked();
    expect(requestedFiles()).toEqual(['index.json', 'de/translations.json']);
  });

  it('not again while it is slow to answer', async () => {
    let answer = (_index: unknown) => {};
    requestFile.mockImplementationOnce(() => new Promise((resolve) => (answer = resolve)));
    const app = await startApp();
    await app.getTexts('de');
    await untilChecked();

    vi.setSystemTime(Date.now() + 5000);
    await app.getTexts('de');
    answer(served['index.json']);
    await untilChecked();

    expect(requestedFiles()).toEqual(['index.json', 'de/translations.json']);
    expect(app.onUpdate).toHaveBeenCalledOnce();
  });
});

/** Starts the app with a new manager, as after a restart. */
async function startApp() {
  vi.resetModules();
  const { translationManager } = await import('./translationManager');
  const { TranslationEvents, translationEventManager } = await import('./translationEventManager');
  const onUpdate = vi.fn();
  translationEventManager.register(TranslationEvents.UPDATE, onUpdate);
  const getTexts = (language: string) => translationManager.getTranslations(language, false);
  return { getTexts, onUpdate };
}

/** Waits until the check in the background has ended. */
async function untilChecked() {
  await new Promise((resolve) => setImmediate(resolve));
}

function requestedFiles() {
  return requestFile.mock.calls.map(([, path]) => path);
}
