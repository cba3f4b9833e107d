import { type BackendModule, createInstance, type FormatterModule } from 'i18next';
import { initReactI18next } from 'react-i18next';
import { defaultLocale, languageDetector } from './locale';
import { localLanguageResources } from './tables';
import { translationManager } from './translationManager';

export const defaultNamespace = 'common';

/** The tables of this build, for the first screen and for texts newer than a downloaded table. */
const BUILT_IN = 'built-in';

/** What becomes of a value in "{{date, date}}": its format's name stands after the comma. */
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

/** Every namespace holds the whole table, so a key always begins with its section. */
const tableLoader: BackendModule = {
  type: 'backend',
  init: () => {},
  read: (language, namespace, answer) => {
    translationManager.getTranslations(language, false).then((table) => {
      if (!table) return answer(new Error(`The app has no texts in ${language}`), null);
      // A newer table takes the older one's place; sections that it lacks must not survive.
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
      // All namespaces hold the same, so this one serves while another is being loaded.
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
      // A key that only the translation server knows shows as nothing until its text has come.
      parseMissingKeyHandler: (_key, defaultValue) => defaultValue ?? '',
    },
    (error) => {
      if (error) console.error('i18n error: ', error);
    },
  );
