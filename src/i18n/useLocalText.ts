import { useTranslation } from 'react-i18next';
import type { Locale } from './tables';

/** Picks the text of the app's language from those that a record brings along. */
export function useLocalText(): (texts: Record<Locale, string>) => string {
  const { i18n } = useTranslation();
  return (texts) => texts[i18n.language as Locale] ?? texts.en;
}
