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

/** The texts that were downloaded, by language. */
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
  const i18n = await openApp(['de']);
  expect(i18n.t('common:yes')).toBe('Ja');
});

describe('a text', () => {
  it('is found by its path', async () => {
    const i18n = await startApp(['en']);
    expect(i18n.t('error:userFriendly:title')).toBe('Houston, we got a problem');
  });

  // A namespace is a word with a dot before the path. Each namespace contains all texts.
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

  it('that isn’t built in is empty until it has been downloaded', async () => {
    const i18n = await startApp(['en']);
    expect(i18n.t('onboarding:reset_device_step_1')).toBe('');
    expect(i18n.t('common:redeem_now')).toBe('');
  });
});

it('the built-in texts for a language without translations are English', () => {
  const french = 'fr' as 'de'; // the types only allow the languages that the app has
  expect(tableOf({ common: { yes: ['Yes', 'Ja'] } }, french)).toEqual({ common: { yes: 'Yes' } });
});

describe('if the download contains only a few texts', () => {
  it('the built-in texts complete it', async () => {
    downloaded.de = { common: { yes: 'Jawohl' } };
    const i18n = await startApp(['de']);
    expect(i18n.t('common:yes')).toBe('Jawohl');
    expect(i18n.t('common:no')).toBe('Nein');
  });

  // Missing texts come from the phone's language first, even if the user has chosen another language for the app.
  it('texts in the phone’s language complete it, even if the app’s language is another one', async () => {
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
  const i18n = await openApp(phoneLanguages);
  // The app stores its language when it has started.
  await vi.waitFor(() => expect(storedTexts.get('tovra-locale')).toBe(i18n.language));
  await i18n.reloadResources();
  return i18n;
}

/** Starts the app on a phone with these languages, but doesn't wait until its texts are loaded. */
async function openApp(phoneLanguages: string[]) {
  phone.languages = phoneLanguages;
  vi.resetModules();
  return (await import('./i18n')).i18n;
}
