import { i18n } from './i18n';
import { defaultLocale } from './locale';
import type { Locale } from './tables';

/** The locale whose date formats are used for each language of the app. */
export const localeMapping: Readonly<Record<Locale, string>> = { de: 'de', en: 'en-gb' };

const monthOf = (date: Date, locale: Locale) =>
  date.toLocaleDateString(localeMapping[locale], { month: 'long' });
const twoDigits = (number: number | string) => String(number).padStart(2, '0');

export const formatTime = (hour: number | string, minute: number | string): string =>
  `${twoDigits(hour)}:${twoDigits(minute)}`;

/** Formats a date as "31/07/2024", in every language. */
export const formatShortDate = (date: Date): string =>
  date.toLocaleDateString('en-gb', { day: '2-digit', month: '2-digit', year: 'numeric' });

/** Formats a date as "03 July 2024", in the phone's language even if the user has chosen another one. */
export const formatDate = (date: Date): string =>
  `${twoDigits(date.getDate())} ${monthOf(date, defaultLocale)} ${date.getFullYear()}`;

const ordinalEndings: Partial<Record<Intl.LDMLPluralRule, string>> = { one: 'st', two: 'nd', few: 'rd' };

function ordinal(day: number, locale: Locale): string {
  if (locale === 'de') return `${day}.`;
  return day + (ordinalEndings[new Intl.PluralRules('en', { type: 'ordinal' }).select(day)] ?? 'th');
}

/** Formats a date and time as "July 3rd 2024, 14:05:09", in the app's language. */
export function formatFullDate(date: Date): string {
  const locale = i18n.language as Locale;
  const day = ordinal(date.getDate(), locale);
  return `${monthOf(date, locale)} ${day} ${date.getFullYear()}, ${date.toLocaleTimeString('en-gb')}`;
}
