import { expect, it, vi } from 'vitest';
import { calendarLanguageManager, calendarLocales } from './calendarLanguageManager';

vi.mock('./locale', () => ({ defaultLocale: 'de' }));

it('calendars have the phone’s language', () => {
  calendarLanguageManager.init();
  expect(calendarLocales.locales[calendarLocales.defaultLocale]?.monthNames[0]).toBe('Januar');
});
