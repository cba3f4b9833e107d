import { beforeEach, describe, expect, it, vi } from 'vitest';
import { formatDate, formatFullDate, formatShortDate, formatTime } from './dates';

const app = vi.hoisted(() => ({ language: 'en' }));
const phone = vi.hoisted(() => ({ language: 'en' }));
vi.mock('./i18n', () => ({ i18n: app }));
vi.mock('./locale', () => ({
  get defaultLocale() {
    return phone.language;
  },
}));

const thirdOfJuly = new Date(2024, 6, 3, 0, 5, 9);

describe('in the German app on an English phone', () => {
  beforeEach(() => {
    app.language = 'de';
    phone.language = 'en';
  });

  it('a date has the month in the phone’s language', () => {
    expect(formatDate(thirdOfJuly)).toBe('03 July 2024');
  });

  it('a full date has the month in the app’s language', () => {
    expect(formatFullDate(thirdOfJuly)).toBe('Juli 3. 2024, 00:05:09');
  });
});

describe('in the English app on a German phone', () => {
  beforeEach(() => {
    app.language = 'en';
    phone.language = 'de';
  });

  it('a date has the month in the phone’s language', () => {
    expect(formatDate(thirdOfJuly)).toBe('03 Juli 2024');
  });

  it('a full date has the month in the app’s language', () => {
    expect(formatFullDate(thirdOfJuly)).toBe('July 3rd 2024, 00:05:09');
  });
});

it('a short date is the same in every language', () => {
  app.language = 'de';
  phone.language = 'de';
  expect(formatShortDate(thirdOfJuly)).toBe('03/07/2024');
});

it.each([
  { hour: 9, minute: 5, text: '09:05' },
  { hour: 0, minute: 0, text: '00:00' },
  { hour: 23, minute: 59, text: '23:59' },
])('a time is shown as $text', ({ hour, minute, text }) => {
  expect(formatTime(hour, minute)).toBe(text);
});
