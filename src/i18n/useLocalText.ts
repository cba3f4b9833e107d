import { useTranslation } from 'react-i18next';
import type { Locale } from './tables';

/** One text in some languages, at least in English. */
type LocalTexts = { en: string } & Partial<Record<Locale, string>>;

/** Picks the text of the app's language from those that a record brings along. */
export function useLocalText(): (texts: LocalTexts) => string {
  const { i18n } = useTranslation();
  return (texts) => texts[i18n.language as Locale] ?? texts.en;
}
