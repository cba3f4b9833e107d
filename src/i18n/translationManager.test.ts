/*
 * Runs the real translation manager against a fake server, a fake storage and a clock that moves
 * only when a test advances it. `startApp` loads a fresh manager and records in `shown` each text
 * that it returns, including those shown again after an `UPDATE` event. The tests compare this
 * record, the requested paths and the warnings. A second `startApp` in the same test keeps the
 * storage but not the memory, which proves what was really stored.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { createDeferred } from '#/core/testing/createDeferred';
import { storedTexts } from '#/core/testing/fakeStorage';
import { untilIdle } from '#/core/testing/untilIdle';

// The app has built-in texts, and stores those that it downloads. It shows the texts that it has at once. In the background,
// it requests the current version from the server, and downloads newer texts. One answer is enough until the app's next start.

const getTranslations = vi.hoisted(() => vi.fn());
/**
 * `vi.mock` calls are moved above the imports, so the values that their factories use must be
 * created with `vi.hoisted`.
 */
const warnS = vi.hoisted(() => vi.fn());
vi.mock('#/core/requests/appService', () => ({ appService: { getTranslations } }));
vi.mock('#/core/logging/log', () => ({ warnS }));
// `APP_BUNDLE_ID_MAPPING` isn't mocked, so this id passes through the real mapping, which must
// give `tovra`.
vi.mock('#/platform/device', () => ({ getPhoneFacts: async () => ({ bundleId: 'com.pelmora.tovra.beta' }) }));
vi.mock('#/platform/storage', () => import('#/core/testing/fakeStorage'));

// The storage keys of the downloaded texts and their version.
const TEXTS = '@TRANSLATIONS';
/**
 * Both keys repeat the literals in `translationManager.ts`. If a key changed there, apps would no
 * longer find the texts that they stored before.
 */
const VERSION = '@TRANSLATION_UPDATED_AT';

const { BUILT_IN, BUILT_IN_ENGLISH } = vi.hoisted(() => ({
  // The new texts lack "no". The translation manager must not add it, because `i18n.ts` does that.
  BUILT_IN: { common: { yes: 'built-in text', no: 'built-in text' } },
  BUILT_IN_ENGLISH: { common: { yes: 'built-in English text', no: 'built-in English text' } },
}));
// Only the built-in texts are replaced. The real `readTable` stays, because the tests with damaged
// texts depend on its checks.
vi.mock('./tables', async (original) => ({
  ...(await original<object>()),
  localLanguageResources: { de: BUILT_IN, en: BUILT_IN_ENGLISH },
}));
const NEW = { common: { yes: 'new text' } };
const NEWER = { common: { yes: 'newer text' } };

/** The server's files by path. */
let server: Record<string, unknown>;

beforeEach(() => {
  // Only `Date` is faked, since the manager measures its interval with `Date.now()`. Real timers
  // keep running.
  vi.useFakeTimers({ toFake: ['Date'] });
  storedTexts.clear();
  server = { 'index.json': { updatedAt: 'v1' }, 'de/translations.json': NEW };
  // The path is looked up at the time of the call, so a test can still change `server` after this.
  // A path without an entry gives `undefined`.
  getTranslations.mockReset().mockImplementation(async (_variant, path) => server[path]);
  warnS.mockReset();
});
afterEach(() => void vi.useRealTimers());

/**
 * Starts the app, or starts it again without what it had in memory. It shows the German texts, and shows them again when it
 * has downloaded newer ones.
 */
async function startApp() {
  // Without this, the imports would return the manager of the previous start, which already has
  // its answer and would send no request.
  vi.resetModules();
  const { translationManager } = await import('./translationManager');
  // Must also be imported after the reset, so that it is the same instance on which the new
  // manager publishes.
  const { TranslationEvents, translationEventManager } = await import('./translationEventManager');
  /** All texts that the user has seen since this start, in order. At the first start: `[BUILT_IN, NEW]`. */
  const shown: unknown[] = [];
  const show = async (language: string) =>
    shown.push(await translationManager.getTranslations(language, false));
  // Showing the texts again can't start a second download, because the manager keeps the server's
  // answer before it publishes the event.
  translationEventManager.register(TranslationEvents.UPDATE, () => void show('de'));

  // Waits for the background check as well, so that `shown` and the requests are complete when a
  // test reads them.
  async function showTexts(language: string) {
    await show(language);
    await untilIdle();
  }
  await showTexts('de');
  return { shown, showTexts };
}

const listRequests = () => getTranslations.mock.calls.map(([_variant, path]) => path);

it('the beta app gets the texts of the published app', async () => {
  await startApp();

  expect(getTranslations.mock.calls).toEqual([
    ['tovra', 'index.json'],
    ['tovra', 'de/translations.json'],
  ]);
});

describe('at its first start, the app', () => {
  it('shows the built-in texts until it has downloaded newer ones', async () => {
    const { shown } = await startApp();

    // Nothing is stored, so `getTranslations` returns the built-in texts and forces a download.
    // The event then adds `NEW`.
    expect(shown).toEqual([BUILT_IN, NEW]);
    expect(warnS).not.toHaveBeenCalled();
  });

  it('stores the new texts in a format that all versions of the app can read', async () => {
    await startApp();

    expect(JSON.parse(storedTexts.get(TEXTS)!)).toEqual({ resource: NEW, language: 'de' });
    // The version is stored as JSON, with its quotation marks. It is written after the texts, so
    // if the app ends in between, the next start downloads them again.
    expect(JSON.parse(storedTexts.get(VERSION)!)).toBe('v1');
  });
});

describe('texts that an earlier run of the app has downloaded', () => {
  // Runs after the outer `beforeEach`, which clears the storage.
  beforeEach(() => {
    storedTexts.set(TEXTS, '{"resource":{"common":{"yes":"new text"}},"language":"de"}');
    storedTexts.set(VERSION, '"v1"');
  });

  it('are shown, and not downloaded again if the server has the same version', async () => {
    const { shown } = await startApp();

    // A single entry also shows that no `UPDATE` event was published.
    expect(shown).toEqual([NEW]);
    expect(listRequests()).toEqual(['index.json']);
    expect(warnS).not.toHaveBeenCalled();
  });

  // The stored texts are German, so the download isn't forced and depends on the version alone:
  // neither `v0` nor a missing one equals the server's `v1`.
  it.each([
    ['is old', () => storedTexts.set(VERSION, '"v0"')],
    ['is missing', () => storedTexts.delete(VERSION)],
    ['is damaged', () => storedTexts.set(VERSION, '"v1')], // without the last quotation mark
  ])('are shown until newer ones have been downloaded if their stored version %s', async (_, change) => {
    change();
    server['de/translations.json'] = NEWER;

    const app = await startApp();
    expect(app.shown).toEqual([NEW, NEWER]);

    // The second start finds `NEWER` stored together with `v1`, so it downloads nothing.
    const restartedApp = await startApp();
    expect(restartedApp.shown).toEqual([NEWER]);
    expect(warnS).not.toHaveBeenCalled();
  });

  const ENGLISH = '{"resource":{"common":{"yes":"English text"}},"language":"en"}';

  // The stored version equals the server's in these cases. The download happens only because
  // `force` is set when no stored German texts are usable.
  it.each([
    ['are missing, although their version is stored', () => storedTexts.delete(TEXTS)],
    ['are damaged', () => storedTexts.set(TEXTS, '{"resource":')],
    ['consist only of a language', () => storedTexts.set(TEXTS, '{"language":"de"}')],
    ['are in another language', () => storedTexts.set(TEXTS, ENGLISH)],
  ])('are not shown, but downloaded again, if they %s', async (_, change) => {
    change();

    const app = await startApp();
    expect(app.shown).toEqual([BUILT_IN, NEW]);

    const restartedApp = await startApp();
    expect(restartedApp.shown).toEqual([NEW]);
    expect(warnS).not.toHaveBeenCalled();
  });

  // Each row is a list of arguments, so the last one passes an empty array.
  it.each([['<html>'], [undefined], [[]]])('are kept if the server sends %j', async (response) => {
    server = { 'index.json': { updatedAt: 'v2' }, 'de/translations.json': response };
    const app = await startApp();
    expect(app.shown).toEqual([NEW]);
    // The error is thrown before anything is stored. The version therefore stays `v1`, differs
    // from `v2` at the next start, and leads to another attempt.
    expect(warnS).toHaveBeenCalledOnce();

    server['de/translations.json'] = NEWER;
    const restartedApp = await startApp();
    expect(restartedApp.shown).toEqual([NEW, NEWER]);
  });
});

describe('after a failed request for the version, the app', () => {
  let app: Awaited<ReturnType<typeof startApp>>;
  beforeEach(async () => {
    // Only the first request fails. Later ones get the answers of `server` again.
    getTranslations.mockRejectedValueOnce(new Error('Network Error'));
    app = await startApp();
  });

  it('doesn’t repeat the request within a second', async () => {
    vi.advanceTimersByTime(900);
    await app.showTexts('de');

    expect(listRequests()).toEqual(['index.json']);
  });

  it('repeats the request after a second, even if it has shown texts in the meantime', async () => {
    vi.advanceTimersByTime(900);
    await app.showTexts('de');
    // 900 + 200 = 1100 ms after the failed check, which is more than 1000. The refused attempt at
    // 900 ms must not restart the interval, or only 200 ms would have passed.
    vi.advanceTimersByTime(200);
    await app.showTexts('de');

    expect(listRequests()).toEqual(['index.json', 'index.json', 'de/translations.json']);
    expect(app.shown.at(-1)).toEqual(NEW);
    expect(warnS).toHaveBeenCalledOnce();
  });

  it('repeats the request only once if it shows several languages at the same time', async () => {
    vi.advanceTimersByTime(1100);
    // The first `de` call marks the check as running before it waits for anything, so the other
    // two return early. It must come first, because the server has no English file.
    await Promise.all(['de', 'en', 'de'].map(app.showTexts));

    expect(listRequests()).toEqual(['index.json', 'index.json', 'de/translations.json']);
    expect(app.shown.at(-1)).toEqual(NEW);
  });
});

describe('the app requests the version only once', () => {
  it('if it shows another language after the answer', async () => {
    const { showTexts, shown } = await startApp();

    // Far longer than the interval, so that only the kept answer can prevent another request.
    vi.advanceTimersByTime(5000);
    await showTexts('en');

    expect(listRequests()).toEqual(['index.json', 'de/translations.json']);
    expect(shown).toEqual([BUILT_IN, NEW, BUILT_IN_ENGLISH]);
  });

  it('if it shows texts again while it waits for a slow answer', async () => {
    const answer = createDeferred<object>();
    getTranslations.mockReturnValueOnce(answer.promise);
    const { showTexts, shown } = await startApp();

    // The interval is over here, too, but no answer has been kept yet. Only the mark of the
    // running check prevents a second request.
    vi.advanceTimersByTime(5000);
    await showTexts('de');
    answer.resolve({ updatedAt: 'v2' });
    await untilIdle();

    expect(listRequests()).toEqual(['index.json', 'de/translations.json']);
    expect(shown).toEqual([BUILT_IN, BUILT_IN, NEW]);
  });
});
