import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { localLanguageResources } from './tables';

const stored = new Map<string, string>();
vi.mock('#/core/appStorage', () => ({
  appAsyncStorage: {
    getItem: async (key: string) => stored.get(key) ?? null,
    setItem: async (key: string, value: string) => void stored.set(key, value),
  },
}));
const warnS = vi.hoisted(() => vi.fn());
vi.mock('#/core/logging/log', () => ({ warnS }));
vi.mock('#/platform/device', () => ({
  getPhoneFacts: async () => ({ bundleId: 'com.pelmora.tovra.beta' }),
  getPreferredLocales: () => ['de-DE'],
}));

const served: Record<string, unknown> = {};
const getTranslations = vi.hoisted(() => vi.fn());
vi.mock('#/core/requests/appService', () => ({ appService: { getTranslations } }));

const german = (yes: string) => ({ common: { yes } });
const cache = (language: string, yes: string) => JSON.stringify({ resource: german(yes), language });
const downloads = () => getTranslations.mock.calls.map(([, path]) => path).filter((p) => p !== 'index.json');

/** Waits until the check in the background has finished. */
const settled = () => new Promise((resolve) => setImmediate(resolve));

/** Simulates a start of the app, which loads a new manager. */
async function startApp() {
  vi.resetModules();
  const { translationManager } = await import('./translationManager');
  const { TranslationEvents, translationEventManager } = await import('./translationEventManager');
  const updated = vi.fn();
  translationEventManager.register(TranslationEvents.UPDATE, updated);
  return { translationManager, updated };
}

beforeEach(() => {
  vi.useFakeTimers({ toFake: ['Date'] });
  stored.clear();
  warnS.mockClear();
  Object.assign(served, { 'index.json': { updatedAt: 'v2' }, 'de/translations.json': german('Jawohl') });
  getTranslations.mockReset().mockImplementation(async (_variant, path: string) => {
    if (served[path] === undefined) throw new Error('Network Error');
    return served[path];
  });
});
afterEach(() => {
  vi.useRealTimers();
});

const builtIn = localLanguageResources.de;

test.each([
  { case: 'nothing cached', table: null, version: null, first: builtIn, downloaded: true },
  { case: 'cached and current', table: cache('de', 'Ja!'), version: '"v2"', first: german('Ja!') },
  { case: 'newer texts', table: cache('de', 'Ja!'), version: '"v1"', first: german('Ja!'), downloaded: true },
  {
    case: 'another language cached',
    table: cache('en', 'Yes'),
    version: '"v2"',
    first: builtIn,
    downloaded: true,
  },
  { case: 'table damaged', table: '{"resource":', version: '"v2"', first: builtIn, downloaded: true },
  { case: 'no table inside', table: '{"language":"de"}', version: '"v2"', first: builtIn, downloaded: true },
  {
    case: 'version damaged',
    table: cache('de', 'Ja!'),
    version: 'v2',
    first: german('Ja!'),
    downloaded: true,
  },
])('provides the right texts: $case', async ({ table, version, first, downloaded = false }) => {
  if (table) stored.set('@TRANSLATIONS', table);
  if (version) stored.set('@TRANSLATION_UPDATED_AT', version);
  const { translationManager, updated } = await startApp();

  expect(await translationManager.getTranslations('de', false)).toEqual(first);
  await settled();
  expect(updated).toHaveBeenCalledTimes(downloaded ? 1 : 0);
  expect(downloads()).toEqual(downloaded ? ['de/translations.json'] : []);
  expect(warnS).not.toHaveBeenCalled();

  const next = await startApp();
  expect(await next.translationManager.getTranslations('de', false)).toEqual(
    german(downloaded ? 'Jawohl' : 'Ja!'),
  );
  await settled();
  expect(getTranslations).toHaveBeenLastCalledWith('tovra', 'index.json');
  expect(downloads()).toHaveLength(downloaded ? 1 : 0);
});

test('sends one request for many loads, and retries a second after a failure', async () => {
  served['index.json'] = undefined;
  const { translationManager, updated } = await startApp();
  await Promise.all(
    ['de', 'en', 'de'].map((language) => translationManager.getTranslations(language, false)),
  );
  await settled();
  expect(warnS).toHaveBeenCalledOnce();
  expect(getTranslations).toHaveBeenCalledOnce();

  served['index.json'] = { updatedAt: 'v2' };
  vi.setSystemTime(Date.now() + 1001);
  await translationManager.getTranslations('de', false);
  await settled();
  expect(updated).toHaveBeenCalledOnce();
  expect(await translationManager.getTranslations('en', false)).toEqual(localLanguageResources.en);
  vi.setSystemTime(Date.now() + 1001);
  await translationManager.getTranslations('en', false);
  await settled();
  expect(downloads()).toEqual(['de/translations.json']);
});

test('only one table is requested from a slow server', async () => {
  const { translationManager, updated } = await startApp();
  let answer = (_index: unknown) => {};
  getTranslations.mockImplementationOnce(() => new Promise((resolve) => (answer = resolve)));
  await translationManager.getTranslations('de', false);
  await settled();
  vi.setSystemTime(Date.now() + 5000);
  await translationManager.getTranslations('de', false);
  answer(served['index.json']);
  await settled();
  expect(updated).toHaveBeenCalledOnce();
  expect(downloads()).toEqual(['de/translations.json']);
});

test.each(['<html>', undefined, []])('keeps its texts if the server sends %j as a table', async (sent) => {
  stored.set('@TRANSLATIONS', cache('de', 'Ja!'));
  served['de/translations.json'] = sent;
  const { translationManager, updated } = await startApp();
  await translationManager.getTranslations('de', false);
  await settled();
  expect(warnS).toHaveBeenCalledOnce();
  expect(updated).not.toHaveBeenCalled();
  expect(stored.get('@TRANSLATIONS')).toBe(cache('de', 'Ja!'));
  expect(stored.has('@TRANSLATION_UPDATED_AT')).toBe(false);
});
