import { beforeEach, describe, expect, it, vi } from 'vitest';
import { storedTexts } from '#/core/testing/fakeStorage';
import { localLanguageResources, type TranslationTable } from './tables';

/** The texts that the app can download, by language. By default, these are the same as the built-in ones. */
let downloads: Record<string, TranslationTable>;
vi.mock('./translationManager', () => ({
  translationManager: { getTranslations: async (language: string) => downloads[language] },
}));
vi.mock('#/platform/storage', () => import('#/core/testing/fakeStorage'));

beforeEach(() => {
  downloads = { ...localLanguageResources };
  storedTexts.clear();
});

describe('the app’s language', () => {
  // Requests to the cloud contain the stored language.
  it('is the first one of the phone, which the app stores', async () => {
    const i18n = await startI18n(['de-AT', 'en']);
    expect(i18n.language).toBe('de');
    expect(i18n.t('common:yes')).toBe('Ja');
    expect(storedTexts.get('tovra-locale')).toBe('de');
  });

  it.each([
    ['the app has no texts in the phone’s first language', ['fr', 'de']],
    ['the phone has no language', []],
  ])('is English if %s', async (_, phoneLanguages) => {
    const i18n = await startI18n(phoneLanguages);
    expect(i18n.language).toBe('en');
    expect(i18n.t('common:yes')).toBe('Yes');
  });

  it('is stored when the user changes it', async () => {
    const i18n = await startI18n(['en']);
    await i18n.changeLanguage('de');
    expect(i18n.t('common:yes')).toBe('Ja');
    expect(storedTexts.get('tovra-locale')).toBe('de');
  });
});

it('the app has texts at once, before anything is loaded', async () => {
  const i18n = await importI18n(['de']);
  expect(i18n.t('common:yes')).toBe('Ja');
});

describe('a text', () => {
  let i18n: Awaited<ReturnType<typeof startI18n>>;
  beforeEach(async () => {
    downloads.en = {
      lamp: {
        off: { title: 'The lamp is off' },
        hint: '',
        find: 'Find {{deviceName}}',
        updated: 'Last update: {{date, date}}',
      },
    };
    i18n = await startI18n(['en']);
  });

  it.each([
    ['its path', 'lamp:off:title'],
    ['its path after a prefix, which makes no difference', 'setting.lamp:off:title'],
    ['the second key, if there is no text for the first one', ['lamp:on:title', 'lamp:off:title']],
  ])('is found by %s', (_, key) => {
    expect(i18n.t(key)).toBe('The lamp is off');
  });

  it.each([
    ['is unknown', 'lamp:unknown'],
    ['is known to be empty', 'lamp:hint'],
  ])('is empty if it %s', (_, key) => {
    expect(i18n.t(key)).toBe('');
  });

  it('contains the name of a device as the user has typed it', () => {
    expect(i18n.t('lamp:find', { deviceName: 'A&B <1>' })).toBe('Find A&B <1>');
  });

  it('contains a date without its time', () => {
    const date = new Date(2024, 6, 3, 14);
    const dateOnly = date.toLocaleDateString(); // depends on this machine's language
    expect(i18n.t('lamp:updated', { date })).toBe(`Last update: ${dateOnly}`);
  });

  it('can contain a dash in place of a date', () => {
    expect(i18n.t('lamp:updated', { date: '-' })).toBe('Last update: -');
  });
});

// The app has built-in texts, and downloads newer ones. If a text is missing in the download, the app uses the phone's
// language, even if the user has chosen another one.
describe('a download', () => {
  it('is completed by the built-in texts', async () => {
    downloads.de = { common: { yes: 'Jawohl' } };
    const i18n = await startI18n(['de']);

    expect(i18n.t('common:yes')).toBe('Jawohl');
    expect(i18n.t('common:no')).toBe('Nein');
  });

  it('is completed in German on a German phone, even if the user has chosen English', async () => {
    downloads.en = { common: { yes: 'Sure' } };
    const i18n = await startI18n(['de']);

    await i18n.changeLanguage('en');

    expect(i18n.t('common:yes')).toBe('Sure');
    expect(i18n.t('common:no')).toBe('Nein');
  });

  it('replaces all texts of the last one', async () => {
    downloads.en = { lamp: { on: 'On', off: 'Off' }, offer: { title: 'Sale' } };
    const i18n = await startI18n(['en']);
    expect(i18n.t('offer:title')).toBe('Sale');

    downloads.en = { lamp: { on: 'Lit' } };
    await i18n.reloadResources();

    expect(i18n.t('lamp:on')).toBe('Lit');
    expect(i18n.t('lamp:off')).toBe('');
    expect(i18n.t('offer:title')).toBe('');
  });
});

/** Starts the app's texts on a phone with these languages, and waits until all texts are loaded. */
async function startI18n(phoneLanguages: string[]) {
  const i18n = await importI18n(phoneLanguages);
  await vi.waitFor(() => expect(i18n.isInitialized).toBe(true));
  await i18n.reloadResources();
  return i18n;
}

async function importI18n(phoneLanguages: string[]) {
  vi.resetModules();
  vi.doMock('#/platform/device', () => ({ getPreferredLocales: () => phoneLanguages }));
  return (await import('./i18n')).i18n;
}
