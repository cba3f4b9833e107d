import { vi } from 'vitest';
import { storedTexts } from '#/core/testing/fakeStorage';
import { type Locale, localLanguageResources, type TranslationTable } from '../tables';

/** The texts that the app can download, by language. Without these, it downloads the same texts as it has built in. */
export type Downloads = Partial<Record<Locale, TranslationTable>>;

/** Starts the app's texts on a phone with these languages, and waits until all texts are loaded. */
export async function startI18n(phoneLanguages: string[], downloads: Downloads = {}) {
  const i18n = await startI18nWithoutWaiting(phoneLanguages, downloads);
  // The app stores its language when it has started.
  await vi.waitFor(() => {
    if (storedTexts.get('tovra-locale') !== i18n.language) throw new Error('The texts have not started');
  });
  await i18n.reloadResources();
  return i18n;
}

export async function startI18nWithoutWaiting(phoneLanguages: string[], downloads: Downloads = {}) {
  const getTranslations = async (language: Locale) => downloads[language] ?? localLanguageResources[language];
  vi.resetModules();
  vi.doMock('#/platform/storage', () => import('#/core/testing/fakeStorage'));
  vi.doMock('#/platform/device', () => ({ getPreferredLocales: () => phoneLanguages }));
  vi.doMock('../translationManager', () => ({ translationManager: { getTranslations } }));
  storedTexts.clear();
  return (await import('../i18n')).i18n;
}
