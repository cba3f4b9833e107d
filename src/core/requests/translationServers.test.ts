import { expect, it, vi } from 'vitest';

const settings = vi.hoisted(
  (): Record<string, string> => ({
    TRANSLATIONS_URL_PRODUCTION: 'https://texts.tovra',
    TRANSLATIONS_URL_TEST: 'https://test.tovra',
    MARVO_TRANSLATIONS_URL_TEST: 'https://test.marvo',
  }),
);
vi.mock('#/platform/buildSettings', () => ({ getBuildSetting: (key: string) => settings[key] }));
vi.mock('#/platform/storage', () => ({ openStorage: () => ({}) }));

it.each([
  ['production', 'com.pelmora.tovra', 'https://texts.tovra/'],
  ['production', 'com.pelmora.tovra.beta', 'https://texts.tovra/'],
  ['local', 'com.pelmora.tovra', 'https://test.tovra/'],
  ['test', 'com.marvo.smartapp', 'https://test.marvo/'],
  ['production', 'com.marvo.smartapp', undefined],
  ['production', 'com.another.app', undefined],
])('a %s build of %s gets its texts from %s', async (build, bundleId, server) => {
  vi.resetModules();
  settings.ENVIRONMENT = build;
  const { APP_BUNDLE_ID_MAPPING, getI18nEndpoint } = await import('./translationServers');
  const ask = () => getI18nEndpoint(APP_BUNDLE_ID_MAPPING[bundleId]);
  if (server) expect(ask()).toBe(server);
  else expect(ask).toThrow('Translation endpoint not found');
});
