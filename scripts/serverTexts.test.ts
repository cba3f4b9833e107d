import { readdirSync, readFileSync } from 'node:fs';
import { expect, it } from 'vitest';
import type { TranslationTable } from '../src/i18n/tables.ts';
import { serverTable } from './serverTexts.ts';

// The app shows a text by its key, such as "common:note". The part before the colon is the section of the text.

const texts = serverTable('en');

it('every text that the app uses exists', () => {
  const knownKeys = listKeys(texts);
  const exists = (key: string) => {
    if (!key.includes('${')) return knownKeys.includes(key);
    const pattern = new RegExp(`^${key.replace(/\$\{[^}]*\}/g, '.+')}$`); // an expression in a key stands for anything
    return knownKeys.some((known) => pattern.test(known));
  };

  const usedTexts = findUsedTexts();
  expect(usedTexts.filter(({ key }) => !exists(key))).toEqual([]);
  expect(new Set(usedTexts.map(({ key }) => key)).size).toBeGreaterThan(500); // with fewer, the search has missed some
});

it.each([
  ['the argument of "t"', { source: "t('Loop')", keys: ['Loop'] }],
  ['a string that begins with a section', { source: "{ title: 'common:yes' }", keys: ['common:yes'] }],
  [
    'a key that contains an expression',
    { source: `show(\`fade:\${direction}\`)`, keys: [`fade:\${direction}`] },
  ],
  ['no time', { source: "{ time: '12:30' }", keys: [] }],
  ['nothing in a comment', { source: "  // t('Loop')", keys: [] }],
])('the search for texts finds %s', (_what, { source, keys }) => {
  expect(findTextKeys(source)).toEqual(keys);
});

/** Returns the keys of the texts that the app uses, with the files that use them. */
const findUsedTexts = () =>
  readdirSync('src', { recursive: true, encoding: 'utf8' })
    .filter((file) => /(?<!\.test)\.tsx?$/.test(file))
    .flatMap((file) => findTextKeys(readFileSync(`src/${file}`, 'utf8')).map((key) => ({ file, key })));

/** Returns the keys of the texts that a file uses: the arguments of `t`, and all strings that begin with a section. */
function findTextKeys(source: string): string[] {
  const code = source.replace(/\/\*.*?\*\//gs, '').replace(/^\s*\/\/.*$/gm, ''); // without comments
  const shownAtOnce = code.matchAll(/\bt\(\s*(['"`])(?<key>[^'"`]+)\1/g);
  const strings = code.matchAll(/(['"`])(?<key>(?<section>\w+):(\w|:|\$\{[^}]*\})+)\1/g);
  const withSection = [...strings].filter(({ groups }) => groups!.section! in texts); // not a time such as '12:30'
  return [...shownAtOnce, ...withSection].map(({ groups }) => groups!.key!);
}

/** Returns the keys of all texts in a table. */
function listKeys(table: TranslationTable, section = ''): string[] {
  return Object.entries(table).flatMap(([name, node]) =>
    typeof node === 'string' ? [`${section}${name}`] : listKeys(node, `${section}${name}:`),
  );
}
