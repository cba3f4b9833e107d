/*
 * Merges the app's built-in text pairs and turns them into one plain tree of strings per language.
 * `tableOf` picks one side of each pair at load time, so `localLanguageResources` is complete as
 * soon as the module is imported, and the translation engine reads it from there. `readTable`
 * works on the other kind of table, data whose shape isn't known yet, and keeps what fits the same
 * tree type. The keys of the finished tables also decide which languages count as supported.
 */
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

/**
 * A new language also needs a position in `languageIndexes`, a name in `locale` and a table in
 * `localLanguageResources`. All three are records over this type, so the compiler reports a
 * missing entry.
 */
export type Locale = 'de' | 'en';

/** The texts of one language, as a tree of sections, groups and texts. */
export interface TranslationTable {
  [name: string]: string | TranslationTable;
}

/** Returns the valid entries of a table from the server or the storage, or undefined if it isn't a table. */
export function readTable(value: unknown): TranslationTable | undefined {
  // `typeof` gives "object" for null and for arrays too, so both need their own check. Without it,
  // null would make `Object.entries` throw, and an array would turn into a table with the keys
  // "0", "1" and so on.
  if (typeof value !== 'object' || value === null || Array.isArray(value)) return undefined;
  // One bad entry doesn't cost the rest of the table: an empty list makes `flatMap` drop that
  // entry alone. For example, `{ a: 'x', b: 5, c: { d: null } }` becomes `{ a: 'x', c: {} }`, so a
  // section stays even if nothing in it was valid.
  const entries = Object.entries(value).flatMap(([name, node]): [string, string | TranslationTable][] => {
    const read = typeof node === 'string' ? node : readTable(node);
    // Compares with undefined because an empty string is falsy but still a valid text, which has
    // to be kept.
    return read === undefined ? [] : [[name, read]];
  });
  return Object.fromEntries(entries);
}

/** The index of each language in a `TextPair`. */
const languageIndexes: Readonly<Record<Locale, number>> = { en: 0, de: 1 };

const isPair = (node: TextPair | TextTree): node is TextPair => Array.isArray(node);

/**
 * Walks down the tree until it reaches a pair, and takes the text at the language's index. With
 * "de", `{ common: { yes: ['Yes', 'Ja'] } }` becomes `{ common: { yes: 'Ja' } }`. A language
 * without an index reads `node[undefined]`, which is undefined, so `??` falls back to the English
 * text at index 0.
 */
export function tableOf(texts: TextTree, locale: Locale): TranslationTable {
  return Object.fromEntries(
    Object.entries(texts).map(([name, node]) => [
      name,
      isPair(node) ? (node[languageIndexes[locale]] ?? node[0]) : tableOf(node, locale),
    ]),
  );
}

/**
 * The spread merges the top level only. If two of these objects had a section of the same name,
 * the later one would replace the whole section of the earlier one, so section names have to be
 * unique across them. `satisfies` checks the shape but keeps the exact key names in the type.
 */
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

/**
 * Each language is named in itself, and both tables get the same two names, so "locale:de" gives
 * "Deutsch" in English as well. It is spread in first, so a section called "locale" in the texts
 * would replace it.
 */
const locale = { de: 'Deutsch', en: 'English' } satisfies Record<Locale, string>;

/** Shown until newer texts have been downloaded. */
export const localLanguageResources: Readonly<Record<Locale, TranslationTable>> = {
  en: { locale, ...tableOf(builtInTexts, 'en') },
  de: { locale, ...tableOf(builtInTexts, 'de') },
};

/**
 * This is the same object as the English table, not a copy, so a change to one would show up in
 * the other.
 */
export const defaultTranslation = localLanguageResources.en;

/**
 * `locale.ts` looks up language codes among the own keys of this object, so a language counts as
 * supported as soon as it has a table here.
 */
export const supportedLocales = localLanguageResources;
