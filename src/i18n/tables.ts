import { accountTexts } from './texts/accountTexts';
import { airPuvraTexts } from './texts/airPuvraTexts';
import { automationTexts } from './texts/automationTexts';
import { commonTexts } from './texts/commonTexts';
import { deviceTexts } from './texts/deviceTexts';
import { drinuTexts } from './texts/drinuTexts';
import { effectTexts } from './texts/effectTexts';
import { errorTexts } from './texts/errorTexts';
import { homeTexts } from './texts/homeTexts';
import { onboardingTexts } from './texts/onboardingTexts';
import { placeTexts } from './texts/placeTexts';
import { scheduleTexts } from './texts/scheduleTexts';
import { settingTexts } from './texts/settingTexts';
import { spokenTexts } from './texts/spokenTexts';
import type { TextPair, TextTree } from './texts/textTree';
import { vacuumTexts } from './texts/vacuumTexts';

export type Locale = 'de' | 'en';

/** Texts of one language: sections, groups within them, texts at the leaves. */
export interface TranslationTable {
  [name: string]: string | TranslationTable;
}

/** A table that came from outside, less whatever is neither text nor group; nothing when it is none. */
export function readTable(value: unknown): TranslationTable | undefined {
  if (typeof value !== 'object' || value === null || Array.isArray(value)) return undefined;
  const entries = Object.entries(value).flatMap(([name, node]): [string, string | TranslationTable][] => {
    const read = typeof node === 'string' ? node : readTable(node);
    return read === undefined ? [] : [[name, read]];
  });
  return Object.fromEntries(entries);
}

/** At which place each text has it. */
const places: Readonly<Record<Locale, number>> = { en: 0, de: 1 };

const isPair = (node: TextPair | TextTree): node is TextPair => Array.isArray(node);

/** The texts of one language out of texts that hold all. */
export function tableOf(texts: TextTree, locale: Locale): TranslationTable {
  return Object.fromEntries(
    Object.entries(texts).map(([name, node]) => [
      name,
      isPair(node) ? (node[places[locale]] ?? node[0]) : tableOf(node, locale),
    ]),
  );
}

export const builtInTexts = {
  ...commonTexts,
  ...errorTexts,
  ...homeTexts,
  ...accountTexts,
  ...deviceTexts,
  ...placeTexts,
  ...scheduleTexts,
  ...automationTexts,
  ...effectTexts,
  ...settingTexts,
  ...onboardingTexts,
  ...airPuvraTexts,
  ...drinuTexts,
  ...vacuumTexts,
  ...spokenTexts,
} satisfies TextTree;

/** Every language by its own name. */
const locale = { de: 'Deutsch', en: 'English' } satisfies Record<Locale, string>;

/** The tables shown until one has been downloaded, and whenever there is none. */
export const localLanguageResources: Readonly<Record<Locale, TranslationTable>> = {
  en: { locale, ...tableOf(builtInTexts, 'en') },
  de: { locale, ...tableOf(builtInTexts, 'de') },
};

export const defaultTranslation = localLanguageResources.en;

/** The languages that the user can choose; the keys are their codes. */
export const supportedLocales = localLanguageResources;
