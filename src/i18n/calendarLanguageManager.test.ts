import { expect, it, vi } from 'vitest';
import { calendarLanguageManager, calendarLocales } from './calendarLanguageManager';

vi.mock('./locale', () => ({ defaultLocale: 'de' }));

it('on a German phone, calendars name the months in German', () => {
  calendarLanguageManager.init();
  const { locales, defaultLocale } = calendarLocales;
  const [firstMonth] = locales[defaultLocale]!.monthNames;
  expect(firstMonth).toBe('Januar');
});
