// biome-ignore-all lint/suspicious/noTemplateCurlyInString: some strings are source code
import { readdirSync, readFileSync } from 'node:fs';
import { expect, it } from 'vitest';
import type { TranslationTable } from '../src/i18n/tables.ts';
import { serverTable } from './serverTexts.ts';

// The app shows a text by its key, such as "common:note". The part before the colon is the section of the text.

/** One file of each kind, from folders of different depth. */
const KNOWN_FILES = ['core/time.ts', 'account/settings/SettingScreen.tsx'];

const texts = serverTable('en');
const keys = listKeys(texts);

it('every text that the app uses exists', () => {
  const files = readdirSync('src', { recursive: true, encoding: 'utf8' }).filter((file) =>
    /(?<!\.test)\.tsx?$/.test(file),
  );
  const missingTexts = files.flatMap((file) =>
    findMissingTexts(readFileSync(`src/${file}`, 'utf8')).map((key) => ({ file, key })),
  );

  expect(files).toEqual(expect.arrayContaining(KNOWN_FILES)); // so the search has found the app's files
  expect(missingTexts).toEqual([]);
});

it.each([
  ["t('Missing')", 'Missing'],
  ["t('missing:note')", 'missing:note'],
  ["t('common.note')", 'common.note'], // needs a colon
  ["const title = 'common:missing';", 'common:missing'],
  ['const title = `fade:${direction}_missing`;', 'fade:${direction}_missing'],
])('a missing text is found in: %s', (source, key) => {
  expect(findMissingTexts(source)).toEqual([key]);
});

it.each([
  "t('Loop')",
  "const title = 'common:note';",
  'const title = `fade:${direction}`;',
  "const time = '12:30';",
  "// like t('Missing')",
  "/* like t('Missing') */",
])('no text is missing in: %s', (source) => {
  expect(findMissingTexts(source)).toEqual([]);
});

/** Finds the keys in calls such as `t('Loop')`. */
const ARGUMENT_OF_T = /\bt\(\s*(['"`])(?<key>[^'"`]+)\1/g;
/** Finds strings with a colon, such as `'common:note'` or `'12:30'`. They may contain expressions. */
const STRING_WITH_COLON = /(['"`])(?<key>(?<section>\w+):(\w|:|\$\{[^}]*\})+)\1/g;

/**
 * Returns the keys in a source for which there is no text. Keys are the arguments of `t`, and all strings that begin with
 * a section.
 */
function findMissingTexts(source: string): string[] {
  const code = source.replace(/\/\*.*?\*\/|^\s*\/\/[^\n]*/gms, ''); // without comments
  const withSection = [...code.matchAll(STRING_WITH_COLON)].filter(({ groups }) => groups!.section! in texts);
  const usedKeys = new Set(
    [...code.matchAll(ARGUMENT_OF_T), ...withSection].map(({ groups }) => groups!.key!),
  );
  return [...usedKeys].filter((key) => !textExists(key));
}

/** Whether there is a text with this key. An expression in the key, such as `${direction}`, stands for anything. */
function textExists(key: string): boolean {
  if (!key.includes('${')) return keys.includes(key);
  const pattern = new RegExp(`^${key.replace(/\$\{[^}]*\}/g, '.+')}$`);
  return keys.some((known) => pattern.test(known));
}

/** Returns the keys of all texts in a table. */
function listKeys(table: TranslationTable, section = ''): string[] {
  return Object.entries(table).flatMap(([name, node]) =>
    typeof node === 'string' ? [`${section}${name}`] : listKeys(node, `${section}${name}:`),
  );
}
