/*
 * Checks which translation server belongs to a build and an app id. The module under test puts the
 * addresses into a constant when it loads, so findServer sets the environment first and then
 * imports a fresh copy.
 */
import { expect, it, vi } from 'vitest';

/**
 * Hoisted because vi.mock runs before the imports. Marvo has no production address here, on which
 * the first error case below relies.
 */
const settings = vi.hoisted(
  (): Record<string, string> => ({
    TRANSLATIONS_URL_PRODUCTION: 'https://texts.tovra',
    TRANSLATIONS_URL_TEST: 'https://test.tovra',
    MARVO_TRANSLATIONS_URL_TEST: 'https://test.marvo',
  }),
);
vi.mock('#/platform/buildSettings', () => ({ getBuildSetting: (key: string) => settings[key] }));
vi.mock('#/platform/storage', () => import('../testing/fakeStorage'));

it.each([
  ['production', 'com.pelmora.tovra', 'https://texts.tovra/'],
  ['production', 'com.pelmora.tovra.beta', 'https://texts.tovra/'],
  ['local', 'com.pelmora.tovra', 'https://test.tovra/'],
  ['test', 'com.marvo.smartapp', 'https://test.marvo/'],
])('a "%s" build of the app %s gets its texts from %s', async (build, app, server) => {
  expect(await findServer(build, app)).toBe(server);
});

it.each([
  ['an app whose server is missing in the build settings', 'com.marvo.smartapp'],
  ['an unknown app', 'com.another.app'],
])('%s gets an error', async (_, app) => {
  await expect(findServer('production', app)).rejects.toThrow('Translation endpoint not found');
});

/** Returns the translation server of an app, by its id in the app stores. */
async function findServer(build: string, app: string) {
  // Without this, the import would return the module already loaded, with the servers of the
  // previous build.
  vi.resetModules();
  settings.ENVIRONMENT = build;
  const { APP_BUNDLE_ID_MAPPING, getI18nEndpoint } = await import('./translationServers');
  return getI18nEndpoint(APP_BUNDLE_ID_MAPPING[app]);
}
