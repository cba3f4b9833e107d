import moment from 'moment';
import 'moment/locale/de';
import 'moment/locale/en-gb';
import 'moment/locale/fr';
import 'moment/locale/zh-cn';
import { i18n } from './i18n';
import type { Locale } from './tables';

/** The date library's name for each language of the app. */
export const localeMapping: Readonly<Record<Locale, string>> = { de: 'de', en: 'en-gb' };

/** Dates read alike in every language; only the names of months and days differ. */
const longDateFormat = {
  LT: 'HH:mm',
  LTS: 'HH:mm:ss',
  L: 'DD/MM/YYYY',
  LL: 'DD MMMM YYYY',
  LLL: 'D MMMM YYYY HH:mm',
  LLLL: 'dddd D MMMM YYYY HH:mm',
};

for (const name of ['de', 'en-gb', 'fr', 'zh-cn']) moment.updateLocale(name, { longDateFormat });

/** A language that the app does not speak changes nothing. */
function setDateLocale(language: string): void {
  if (Object.hasOwn(localeMapping, language)) moment.locale(localeMapping[language as Locale]);
}

setDateLocale(i18n.language);
i18n.on('languageChanged', setDateLocale);

/** A time of day in the current language's short form, "09:05". */
export const formatTime = (hour: number | string, minute: number | string): string =>
  moment(`${hour}:${minute}`, 'hh:mm').format('LT');
