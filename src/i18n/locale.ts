import { appAsyncStorage } from '#/core/appStorage';
import { getPreferredLocales } from '#/platform/device';
import { setPageLanguage } from '#/platform/pageLanguage';
import { type Locale, supportedLocales } from './tables';

/** Storage key of the language last taken: the bare code, not JSON. */
export const ASYNC_STORAGE_USER_LANGUAGE = 'tovra-locale';

const isSupportedLocale = (code: string | undefined): code is Locale =>
  code !== undefined && Object.hasOwn(supportedLocales, code);

const languageOfPhone = getPreferredLocales()[0]?.split('-')[0];

/** The language of this run: the phone's own, or English when the app does not speak it. */
export const defaultLocale: Locale = isSupportedLocale(languageOfPhone) ? languageOfPhone : 'en';

export const getCurrentLang = (): Locale => defaultLocale;

/** The user's language for whatever lies outside the texts, such as requests to the cloud. */
export const getLocale = async (): Promise<string> =>
  (await appAsyncStorage.getItem(ASYNC_STORAGE_USER_LANGUAGE)) || defaultLocale;

/** Tells the translation engine where to start, and keeps every language it takes. */
export const languageDetector = {
  type: 'languageDetector',
  async: true,
  callbackApi: true,
  init: () => {},
  detect: (answer: (language: string) => void) => answer(getCurrentLang()),
  async cacheUserLanguage(language: string): Promise<void> {
    if (!language) return;
    setPageLanguage(language);
    // Lost, it only means that requests name the former language.
    await appAsyncStorage.setItem(ASYNC_STORAGE_USER_LANGUAGE, language).catch(() => {});
  },
} as const;
