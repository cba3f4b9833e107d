import { beforeEach, describe, expect, test, vi } from 'vitest';
import type { TranslationTable } from './tables';

const stored = new Map<string, string>();
vi.mock('#/core/appStorage', () => ({
  appAsyncStorage: {
    getItem: async (key: string) => stored.get(key) ?? null,
    setItem: async (key: string, value: string) => void stored.set(key, value),
  },
}));
const phone = vi.hoisted(() => ({ locales: ['en-GB'] }));
vi.mock('#/platform/device', () => ({ getPreferredLocales: () => phone.locales }));

/** The tables that were downloaded, by language. For other languages, the loader has the built-in ones. */
const downloaded: Record<string, TranslationTable> = {};
vi.mock('./translationManager', async () => {
  const { localLanguageResources } = await import('./tables');
  return {
    translationManager: {
      getTranslations: async (language: 'de' | 'en') =>
        downloaded[language] ?? localLanguageResources[language],
    },
  };
});

async function startApp(locales: string[]) {
  phone.locales = locales;
  vi.resetModules();
  const { i18n } = await import('./i18n');
  expect(i18n.t('common:ok'), 'the first screen has its texts at once').not.toBe('');
  await vi.waitFor(() => expect(stored.get('tovra-locale')).toBe(i18n.language));
  await i18n.reloadResources();
  return i18n;
}

beforeEach(() => {
  stored.clear();
  for (const language of Object.keys(downloaded)) delete downloaded[language];
});

describe('the app starts in the phone’s language', () => {
  test.each([
    { locales: ['de-AT', 'en'], language: 'de', yes: 'Ja', date: '03 Juli 2024', month: 'Januar' },
    { locales: ['fr-FR', 'de'], language: 'en', yes: 'Yes', date: '03 July 2024', month: 'January' },
    { locales: [], language: 'en', yes: 'Yes', date: '03 July 2024', month: 'January' },
  ])('$locales: $language', async ({ locales, language, yes, date, month }) => {
    const i18n = await startApp(locales);
    expect(i18n.language).toBe(language);
    expect(i18n.t('common:yes')).toBe(yes);

    const { formatDate, formatFullDate, formatShortDate } = await import('./dates');
    const { calendarLanguageManager, calendarLocales } = await import('./calendarLanguageManager');
    calendarLanguageManager.init();
    expect(calendarLocales.locales[calendarLocales.defaultLocale]?.monthNames[0]).toBe(month);

    // Another language changes the texts and full dates, but not what follows the phone's language.
    await i18n.changeLanguage('de');
    expect(i18n.t('common:yes')).toBe('Ja');
    expect(stored.get('tovra-locale')).toBe('de');
    const day = new Date(2024, 6, 3, 0, 5, 9);
    expect(formatDate(day)).toBe(date);
    expect(formatShortDate(day)).toBe('03/07/2024');
    expect(formatFullDate(day)).toBe('Juli 3. 2024, 00:05:09');
    await i18n.changeLanguage('en');
    expect(formatFullDate(day)).toBe('July 3rd 2024, 00:05:09');
  });
});

test('finds texts by their path, and inserts values', async () => {
  const i18n = await startApp(['en']);
  const { formatTime } = await import('./dates');
  expect(i18n.t('error:userFriendly:title')).toBe('Houston, we got a problem');
  expect(i18n.t('setting.common:no')).toBe('No');
  expect(i18n.t('vacuum:commands:find:with_device', { deviceName: 'A&B <1>' })).toBe('Find A&B <1>');
  expect(i18n.t('setting:last_update_device', { date: '-' })).toBe('Last update: -');
  expect(i18n.t('setting:last_update_device', { date: new Date(2024, 6, 3, 14) })).not.toContain(':00');
  expect(i18n.t('onboarding:reset_device_step_1')).toBe('');
  expect(i18n.t('common:redeem_now')).toBe('');
  expect(i18n.t(['error:415:title', 'error:default:title'])).toBe('An unknow Error occurred');
  expect([formatTime(9, 5), formatTime(0, 0), formatTime(23, 59)]).toEqual(['09:05', '00:00', '23:59']);
});

test('a text that is missing in a language is shown in English', async () => {
  const { tableOf } = await import('./tables');
  expect(tableOf({ common: { yes: ['Yes', 'Ja'] } }, 'fr' as 'de')).toEqual({ common: { yes: 'Yes' } });
});

test('texts that are missing in an older downloaded table come from the app', async () => {
  downloaded.de = { common: { yes: 'Jawohl' } };
  const i18n = await startApp(['de']);
  expect(i18n.t('common:yes')).toBe('Jawohl');
  expect(i18n.t('vacuum:commands:find:with_device', { deviceName: 'Puvra' })).toBe('Puvra suchen');
});

test('a newer table replaces the whole older one', async () => {
  const i18n = await startApp(['de']);
  await i18n.changeLanguage('en');
  downloaded.en = { common: { yes: 'Sure' } };
  await i18n.reloadResources();
  expect(i18n.t('common:yes')).toBe('Sure');
  expect(i18n.t('common:no')).toBe('Nein');
  expect(i18n.t('home:title')).toBe('Zuhause');
});
