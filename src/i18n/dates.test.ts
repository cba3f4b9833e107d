import { expect, it, vi } from 'vitest';
import { formatDate, formatFullDate, formatShortDate, formatTime } from './dates';

/** The user can choose another language for the app than for the phone. Some dates follow the one, some the other. */
const languages = vi.hoisted(() => ({ app: 'en', phone: 'en' }));
vi.mock('./i18n', () => ({
  i18n: {
    get language() {
      return languages.app;
    },
  },
}));
vi.mock('./locale', () => ({
  get defaultLocale() {
    return languages.phone;
  },
}));

const thirdOfJuly = new Date(2024, 6, 3, 0, 5, 9);

it.each([
  { phone: 'de', date: '03 Juli 2024', app: 'en', fullDate: 'July 3rd 2024, 00:05:09' },
  // German full dates have the English order.
  { phone: 'en', date: '03 July 2024', app: 'de', fullDate: 'Juli 3. 2024, 00:05:09' },
])(
  'a date is in the language of the phone ($phone), and a full date in that of the app ($app)',
  ({ phone, date, app, fullDate }) => {
    Object.assign(languages, { app, phone });

    const shown = { date: formatDate(thirdOfJuly), fullDate: formatFullDate(thirdOfJuly) };
    expect(shown).toEqual({ date, fullDate });
  },
);

it('a short date has slashes, even in the German app on a German phone', () => {
  Object.assign(languages, { app: 'de', phone: 'de' });

  expect(formatShortDate(thirdOfJuly)).toBe('03/07/2024');
});

it.each([
  { hour: 9, minute: 5, text: '09:05' },
  { hour: 0, minute: 0, text: '00:00' },
  { hour: 23, minute: 59, text: '23:59' },
])('a time has two digits each for hours and minutes: $text', ({ hour, minute, text }) => {
  expect(formatTime(hour, minute)).toBe(text);
});
