import { expect, it, vi } from 'vitest';
import { calendarLanguageManager, calendarLocales } from './calendarLanguageManager';

vi.mock('./i18n', () => ({ i18n: { language: 'en' } })); // the app's language
vi.mock('./locale', () => ({ defaultLocale: 'de' })); // the phone's language

it('calendars name the months in the phone’s language', () => {
  calendarLanguageManager.init();

  const { locales, defaultLocale } = calendarLocales;
  expect(locales[defaultLocale]!.monthNames[0]).toBe('Januar');
});
