import { appAsyncStorage } from '#/core/appStorage';
import { getPreferredLocales } from '#/platform/device';
import { setPageLanguage } from '#/platform/pageLanguage';
import { type Locale, supportedLocales } from './tables';

/** The storage key of the last language. The value is the bare code, not JSON. */
export const ASYNC_STORAGE_USER_LANGUAGE = 'tovra-locale';

const isSupportedLocale = (code: string | undefined): code is Locale =>
  code !== undefined && Object.hasOwn(supportedLocales, code);

const languageOfPhone = getPreferredLocales()[0]?.split('-')[0];

/** The phone's language at the start of the app, or English if the app doesn't have that language. */
export const defaultLocale: Locale = isSupportedLocale(languageOfPhone) ? languageOfPhone : 'en';

export const getCurrentLang = (): Locale => defaultLocale;

/** Returns the app's current language. */
export const getLocale = async (): Promise<string> =>
  (await appAsyncStorage.getItem(ASYNC_STORAGE_USER_LANGUAGE)) || defaultLocale;

/** Makes the translation engine start in the phone's language, and stores the language whenever it changes. */
export const languageDetector = {
  type: 'languageDetector',
  async: true,
  callbackApi: true,
  init: () => {},
  detect: (answer: (language: string) => void) => answer(getCurrentLang()),
  async cacheUserLanguage(language: string): Promise<void> {
    if (!language) return;
    setPageLanguage(language);
    // If this fails, requests to the cloud still use the previous language.
    await appAsyncStorage.setItem(ASYNC_STORAGE_USER_LANGUAGE, language).catch(() => {});
  },
} as const;
