import { defaultLocale } from './locale';

/** Months begin with January, and days with Sunday. */
interface CalendarLocale {
  monthNames: string[];
  monthNamesShort: string[];
  dayNames: string[];
  dayNamesShort: string[];
  today: string;
}

const words = (text: string) => text.split(' ');

export const localeCalanderConfig: Readonly<Record<string, CalendarLocale>> = {
  fr: {
    monthNames: words('Janvier Février Mars Avril Mai Juin Juillet Août Septembre Octobre Novembre Décembre'),
    monthNamesShort: words('Janv. Févr. Mars Avril Mai Juin Juil. Août Sept. Oct. Nov. Déc.'),
    dayNames: words('Dimanche Lundi Mardi Mercredi Jeudi Vendredi Samedi'),
    dayNamesShort: words('Dim. Lun. Mar. Mer. Jeu. Ven. Sam.'),
    today: "Aujourd'hui",
  },
  de: {
    monthNames: words('Januar Februar März April Mai Juni Juli August September Oktober November Dezember'),
    monthNamesShort: words('Jan. Feb. März Apr. Mai Juni Juli Aug. Sept. Okt. Nov. Dez.'),
    dayNames: words('Sonntag Montag Dienstag Mittwoch Donnerstag Freitag Samstag'),
    dayNamesShort: words('So. Mo. Di. Mi. Do. Fr. Sa.'),
    today: 'Heute',
  },
  en: {
    monthNames: words(
      'January February March April May June July August September October November December',
    ),
    monthNamesShort: words('Jan Feb Mar Apr May Jun Jul Aug Sep Oct Nov Dec'),
    dayNames: words('Sunday Monday Tuesday Wednesday Thursday Friday Saturday'),
    dayNamesShort: words('Sun Mon Tue Wed Thu Fri Sat'),
    today: 'Today',
  },
  zh: {
    monthNames: words('一月 二月 三月 四月 五月 六月 七月 八月 九月 十月 十一月 十二月'),
    monthNamesShort: words('一 二 三 四 五 六 七 八 九 十 十一 十二'),
    dayNames: words('星期日 星期一 星期二 星期三 星期四 星期五 星期六'),
    dayNamesShort: words('周日 周一 周二 周三 周四 周五 周六'),
    today: '今天',
  },
};

/** Nothing reads this at present, because the app has no calendar views. */
export const calendarLocales = { locales: localeCalanderConfig, defaultLocale: 'en' };

export const calendarLanguageManager = {
  init(): void {
    calendarLocales.defaultLocale = defaultLocale;
  },
};
