import { type BackendModule, createInstance, type FormatterModule } from 'i18next';
import { initReactI18next } from 'react-i18next';
import { defaultLocale, languageDetector } from './locale';
import { localLanguageResources } from './tables';
import { translationManager } from './translationManager';

export const defaultNamespace = 'common';

/** The namespace of the built-in translations, for the first screen and for texts missing from the downloaded ones. */
const BUILT_IN = 'built-in';

/** Formats a value in a text, for example in "{{date, date}}". The name after the comma is the format. */
export function format(value: unknown, name?: string): unknown {
  if (value instanceof Date) {
    if (name === 'date') return value.toLocaleDateString();
    return name === 'time' ? value.toLocaleTimeString() : value.toLocaleString();
  }
  return typeof value === 'string' && name === 'uppercase' ? value.toUpperCase() : value;
}

const formatter: FormatterModule = {
  type: 'formatter',
  init: () => {},
  add: () => {},
  addCached: () => {},
  format: format as FormatterModule['format'],
};

/** Loads the translations of a language. Each namespace contains all of them, so keys have to include the section. */
const tableLoader: BackendModule = {
  type: 'backend',
  init: () => {},
  read: (language, namespace, answer) => {
    translationManager.getTranslations(language, false).then((table) => {
      if (!table) return answer(new Error(`The app has no texts in ${language}`), null);
      // Remove the older table first, or its sections would stay if they are missing in the newer one.
      i18n.removeResourceBundle(language, namespace);
      answer(null, table);
    });
  },
};

/** The app's texts. Keys are paths joined by ":", such as "error:userFriendly:title". */
export const i18n = createInstance();

i18n
  .use(tableLoader)
  .use(formatter)
  .use(languageDetector)
  .use(initReactI18next)
  .init(
    {
      fallbackLng: defaultLocale,
      ns: [defaultNamespace],
      defaultNS: defaultNamespace,
      // All namespaces have the same content, so the default one is used while another one is being loaded.
      fallbackNS: [defaultNamespace, BUILT_IN],
      keySeparator: ':',
      nsSeparator: '.',
      interpolation: { escapeValue: false },
      react: { useSuspense: false, bindI18nStore: 'added' },
      resources: Object.fromEntries(
        Object.entries(localLanguageResources).map(([language, table]) => [language, { [BUILT_IN]: table }]),
      ),
      partialBundledLanguages: true,
      initAsync: false,
      // Texts that exist only on the translation server are empty until they have been downloaded.
      parseMissingKeyHandler: (_key, defaultValue) => defaultValue ?? '',
    },
    (error) => {
      if (error) console.error('i18n error: ', error);
    },
  );
