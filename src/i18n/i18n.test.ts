import { beforeEach, describe, expect, it, vi } from 'vitest';
import { storedTexts } from '#/core/testing/fakeStorage';
import { type TranslationTable, tableOf } from './tables';

/*
 * The app has built-in texts in English and German, and downloads newer ones. It starts in the phone's language. Keys
 * are paths such as "error:userFriendly:title".
 */

vi.mock('#/platform/storage', () => import('#/core/testing/fakeStorage'));

const phone = vi.hoisted(() => ({ languages: [] as string[] }));
vi.mock('#/platform/device', () => ({ getPreferredLocales: () => phone.languages }));

/** The texts that the app can download, by language. */
let downloaded: Record<string, TranslationTable>;
vi.mock('./translationManager', async () => {
  const { localLanguageResources: builtIn } = await import('./tables');
  const getTranslations = async (language: 'de' | 'en') => downloaded[language] ?? builtIn[language];
  return { translationManager: { getTranslations } };
});

beforeEach(() => {
  storedTexts.clear();
  downloaded = {};
});

describe('the app’s language', () => {
  it.each([
    ['is the first one of the phone', { phoneLanguages: ['de-AT', 'en'], language: 'de', yes: 'Ja' }],
    [
      'is English if the first one isn’t available',
      { phoneLanguages: ['fr', 'de'], language: 'en', yes: 'Yes' },
    ],
    ['is English if the phone names none', { phoneLanguages: [], language: 'en', yes: 'Yes' }],
  ])('%s', async (_, { phoneLanguages, language, yes }) => {
    const i18n = await startApp(phoneLanguages);
    expect(i18n.language).toBe(language);
    expect(i18n.t('common:yes')).toBe(yes);
  });

  it('is stored when the user changes it', async () => {
    const i18n = await startApp(['en']);
    await i18n.changeLanguage('de');
    expect(i18n.t('common:yes')).toBe('Ja');
    expect(storedTexts.get('tovra-locale')).toBe('de');
  });
});

it('the first screen has its texts at once, before anything is loaded', async () => {
  const i18n = await startAppWithoutWaiting(['de']);
  expect(i18n.t('common:yes')).toBe('Ja');
});

describe('a text', () => {
  it('is found by its path', async () => {
    const i18n = await startApp(['en']);
    expect(i18n.t('error:userFriendly:title')).toBe('Houston, we got a problem');
  });

  // A key can begin with a namespace and a dot. All namespaces have the same texts, so "setting." changes nothing here.
  it('is found in every namespace', async () => {
    const i18n = await startApp(['en']);
    expect(i18n.t('setting.common:no')).toBe('No');
  });

  it('is that of the first key that has one', async () => {
    const i18n = await startApp(['en']);
    const missing = 'error:415:title';
    expect(i18n.t([missing, 'error:default:title'])).toBe('An unknow Error occurred'); // the app spells it like this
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

  it('can contain a dash in place of a date', async () => {
    const i18n = await startApp(['en']);
    expect(i18n.t('setting:last_update_device', { date: '-' })).toBe('Last update: -');
  });

  it('is empty if it is neither built in nor downloaded', async () => {
    const i18n = await startApp(['en']);
    const builtInWithoutText = 'onboarding:reset_device_step_1';
    const notBuiltIn = 'common:redeem_now';
    expect(i18n.t(builtInWithoutText)).toBe('');
    expect(i18n.t(notBuiltIn)).toBe('');
  });
});

it('the built-in texts for a language without translations are English', () => {
  const french = 'fr' as 'de'; // the types only allow the languages that the app has
  const inEnglishAndGerman = ['Yes', 'Ja'] as const;
  expect(tableOf({ common: { yes: inEnglishAndGerman } }, french)).toEqual({ common: { yes: 'Yes' } });
});

describe('if the download contains only a few texts', () => {
  it('the built-in texts complete it', async () => {
    downloaded.de = { common: { yes: 'Jawohl' } };
    const i18n = await startApp(['de']);
    expect(i18n.t('common:yes')).toBe('Jawohl');
    expect(i18n.t('common:no')).toBe('Nein');
  });

  // The download replaces the built-in texts in its language. For missing texts, the phone's language is the fallback.
  it('missing texts are shown in the phone’s language, even if the user has chosen another one', async () => {
    const i18n = await startApp(['de']);
    await i18n.changeLanguage('en');
    expect(i18n.t('common:no')).toBe('No');

    downloaded.en = { common: { yes: 'Sure' } }; // without "no"
    await i18n.reloadResources();

    expect(i18n.t('common:yes')).toBe('Sure');
    expect(i18n.t('common:no')).toBe('Nein');
    expect(i18n.t('home:title')).toBe('Zuhause');
  });
});

/** Starts the app on a phone with these languages, and waits until all texts are loaded. */
async function startApp(phoneLanguages: string[]) {
  const i18n = await startAppWithoutWaiting(phoneLanguages);
  // The app stores its language when it has started.
  await vi.waitFor(() => expect(storedTexts.get('tovra-locale')).toBe(i18n.language));
  await i18n.reloadResources();
  return i18n;
}

async function startAppWithoutWaiting(phoneLanguages: string[]) {
  phone.languages = phoneLanguages;
  vi.resetModules();
  return (await import('./i18n')).i18n;
}
