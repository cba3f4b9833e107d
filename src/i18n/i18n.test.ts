import { beforeEach, describe, expect, it, vi } from 'vitest';
import { type TranslationTable, tableOf } from './tables';

const stored = new Map<string, string>();
vi.mock('#/core/appStorage', () => ({
  appAsyncStorage: {
    getItem: async (key: string) => stored.get(key) ?? null,
    setItem: async (key: string, value: string) => void stored.set(key, value),
  },
}));
const phone = vi.hoisted(() => ({ languages: [] as string[] }));
vi.mock('#/platform/device', () => ({ getPreferredLocales: () => phone.languages }));
/** The texts that were downloaded, by language. For other languages, there are only the built-in ones. */
let downloaded: Record<string, TranslationTable>;
vi.mock('./translationManager', async () => {
  const { localLanguageResources } = await import('./tables');
  return {
    translationManager: {
      getTranslations: async (language: 'de' | 'en') =>
        downloaded[language] ?? localLanguageResources[language],
    },
  };
});

beforeEach(() => {
  stored.clear();
  downloaded = {};
});

describe('the app’s language', () => {
  it.each([
    { languages: ['de-AT', 'en'], language: 'de', yes: 'Ja' },
    { languages: ['fr-FR', 'de'], language: 'en', yes: 'Yes' },
    { languages: [], language: 'en', yes: 'Yes' },
  ])('is $language on a phone with the languages $languages', async ({ languages, language, yes }) => {
    const i18n = await startApp(languages);
    expect(i18n.language).toBe(language);
    expect(i18n.t('common:yes')).toBe(yes);
  });

  it('is stored when the user changes it', async () => {
    const i18n = await startApp(['en']);
    await i18n.changeLanguage('de');
    expect(i18n.t('common:yes')).toBe('Ja');
    expect(stored.get('tovra-locale')).toBe('de');
  });
});

it('the first screen has its texts at once', async () => {
  phone.languages = ['de'];
  vi.resetModules();
  const { i18n } = await import('./i18n');
  expect(i18n.t('common:yes')).toBe('Ja');
});

describe('a text', () => {
  it('is found by its path', async () => {
    const i18n = await startApp(['en']);
    expect(i18n.t('error:userFriendly:title')).toBe('Houston, we got a problem');
    expect(i18n.t('setting.common:no')).toBe('No');
  });

  it('is that of the first key that has one', async () => {
    const i18n = await startApp(['en']);
    expect(i18n.t(['error:415:title', 'error:default:title'])).toBe('An unknow Error occurred');
  });

  it('contains inserted values as they are', async () => {
    const i18n = await startApp(['en']);
    const deviceName = 'A&B <1>';
    expect(i18n.t('vacuum:commands:find:with_device', { deviceName })).toBe('Find A&B <1>');
  });

  it('contains an inserted date without its time', async () => {
    const i18n = await startApp(['en']);
    const date = new Date(2024, 6, 3, 14);
    const text = i18n.t('setting:last_update_device', { date });
    expect(text).toBe(`Last update: ${date.toLocaleDateString()}`);
  });

  it('contains a placeholder for an unknown date as it is', async () => {
    const i18n = await startApp(['en']);
    expect(i18n.t('setting:last_update_device', { date: '-' })).toBe('Last update: -');
  });

  it('is empty if only the translation server has it', async () => {
    const i18n = await startApp(['en']);
    expect(i18n.t('onboarding:reset_device_step_1')).toBe('');
    expect(i18n.t('common:redeem_now')).toBe('');
  });

  it('is English if it is missing in another language', () => {
    const french = 'fr' as 'de';
    expect(tableOf({ common: { yes: ['Yes', 'Ja'] } }, french)).toEqual({ common: { yes: 'Yes' } });
  });
});

describe('downloaded texts', () => {
  it('are completed with the built-in ones', async () => {
    downloaded.de = { common: { yes: 'Jawohl' } };
    const i18n = await startApp(['de']);
    expect(i18n.t('common:yes')).toBe('Jawohl');
    expect(i18n.t('vacuum:commands:find:with_device', { deviceName: 'Puvra' })).toBe('Puvra suchen');
  });

  it('replace all earlier texts of their language', async () => {
    const i18n = await startApp(['de']);
    await i18n.changeLanguage('en');
    downloaded.en = { common: { yes: 'Sure' } };
    await i18n.reloadResources();
    expect(i18n.t('common:yes')).toBe('Sure');
    // Texts that are missing now come from the phone's language.
    expect(i18n.t('common:no')).toBe('Nein');
    expect(i18n.t('home:title')).toBe('Zuhause');
  });
});

/** Starts the app on a phone with these languages, and waits until all texts are loaded. */
async function startApp(languages: string[]) {
  phone.languages = languages;
  vi.resetModules();
  const { i18n } = await import('./i18n');
  await vi.waitFor(() => expect(stored.get('tovra-locale')).toBe(i18n.language));
  await i18n.reloadResources();
  return i18n;
}
