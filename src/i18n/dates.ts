import { i18n } from './i18n';
import { defaultLocale } from './locale';
import type { Locale } from './tables';

/** Whose dates each language of the app takes. */
export const localeMapping: Readonly<Record<Locale, string>> = { de: 'de', en: 'en-gb' };

const monthOf = (date: Date, locale: Locale) =>
  date.toLocaleDateString(localeMapping[locale], { month: 'long' });
const twoDigits = (number: number | string) => String(number).padStart(2, '0');

/** A time of day, "09:05". */
export const formatTime = (hour: number | string, minute: number | string): string =>
  `${twoDigits(hour)}:${twoDigits(minute)}`;

/** "03/07/2024" in every language. */
export const formatShortDate = (date: Date): string =>
  date.toLocaleDateString('en-gb', { day: '2-digit', month: '2-digit', year: 'numeric' });

/** "03 July 2024" in the phone's language, whatever the user has chosen since. */
export const formatDate = (date: Date): string =>
  `${twoDigits(date.getDate())} ${monthOf(date, defaultLocale)} ${date.getFullYear()}`;

const ordinalEndings: Partial<Record<Intl.LDMLPluralRule, string>> = { one: 'st', two: 'nd', few: 'rd' };

function ordinal(day: number, locale: Locale): string {
  if (locale === 'de') return `${day}.`;
  return day + (ordinalEndings[new Intl.PluralRules('en', { type: 'ordinal' }).select(day)] ?? 'th');
}

/** "July 3rd 2024, 14:05:09" in the language of the app. */
export function formatFullDate(date: Date): string {
  const locale = i18n.language as Locale;
  const day = ordinal(date.getDate(), locale);
  return `${monthOf(date, locale)} ${day} ${date.getFullYear()}, ${date.toLocaleTimeString('en-gb')}`;
}
