import moment, { type MomentInput } from 'moment';
import { localeMapping } from './dateLocales';
import { defaultLocale } from './locale';

/** "03 July 2024" in the phone's language, whatever the user has chosen since. */
export const formatDate = (date: MomentInput): string =>
  moment(date).locale(localeMapping[defaultLocale]).format('LL');
