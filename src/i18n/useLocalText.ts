import { useTranslation } from 'react-i18next';
import type { Locale } from './tables';

/** A text in some languages, which always include English. */
type LocalTexts = { en: string } & Partial<Record<Locale, string>>;

/** Returns a function that selects the text in the app's language, for records that contain their own texts. */
export function useLocalText(): (texts: LocalTexts) => string {
  const { i18n } = useTranslation();
  return (texts) => texts[i18n.language as Locale] ?? texts.en;
}
