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
  { phone: 'de', app: 'en', date: '03 Juli 2024' },
  { phone: 'en', app: 'de', date: '03 July 2024' },
])('a date is in the language of the phone: $date', ({ phone, app, date }) => {
  Object.assign(languages, { phone, app });

  expect(formatDate(thirdOfJuly)).toBe(date);
});

it.each([
  { phone: 'de', app: 'en', date: 'July 3rd 2024, 00:05:09' },
  { phone: 'en', app: 'de', date: 'Juli 3. 2024, 00:05:09' }, // German dates have the English order here.
])('a full date is in the language of the app: $date', ({ phone, app, date }) => {
  Object.assign(languages, { phone, app });

  expect(formatFullDate(thirdOfJuly)).toBe(date);
});

it('a short date has slashes, even in the German app on a German phone', () => {
  Object.assign(languages, { phone: 'de', app: 'de' });

  expect(formatShortDate(thirdOfJuly)).toBe('03/07/2024');
});

it.each([
  { hour: 9, minute: 5, text: '09:05' },
  { hour: 0, minute: 0, text: '00:00' },
  { hour: 23, minute: 59, text: '23:59' },
])('a time has two digits each for hours and minutes: $text', ({ hour, minute, text }) => {
  expect(formatTime(hour, minute)).toBe(text);
});
