import { readdirSync, readFileSync } from 'node:fs';
import { expect, it } from 'vitest';
import type { TranslationTable } from '../src/i18n/tables.ts';
import { serverTable } from './serverTexts.ts';

// The app shows a text by its key, such as "common:note". The part before the colon is the section of the text.

const texts = serverTable('en');
const keysOfTexts = listKeys(texts);

it('every text that the app uses exists', () => {
  const usedTexts = findUsedTexts();
  expect(usedTexts.filter(({ key }) => !textExists(key))).toEqual([]);
  expect(new Set(usedTexts.map(({ key }) => key)).size).toBeGreaterThan(500); // with fewer, the search has missed some
});

it('a key that contains an expression needs a text that fits the rest of the key', () => {
  expect(textExists(`fade:\${direction}`)).toBe(true);
  expect(textExists(`fade:\${direction}_unknown`)).toBe(false);
});

it('the search for used texts finds each key once: arguments of "t", and strings that begin with a section', () => {
  const source = `
    t('Loop');
    t('common:yes');
    const title = 'common:no';
    const label = \`fade:\${direction}\`;

    const time = '12:30';
    // t('In a comment')
  `;

  expect(findTextKeys(source)).toEqual(['Loop', 'common:yes', 'common:no', `fade:\${direction}`]);
});

/** Whether there is a text with this key. An expression in the key stands for anything. */
function textExists(key: string): boolean {
  if (!key.includes('${')) return keysOfTexts.includes(key);
  const pattern = new RegExp(`^${key.replace(/\$\{[^}]*\}/g, '.+')}$`);
  return keysOfTexts.some((known) => pattern.test(known));
}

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
  return [...new Set([...shownAtOnce, ...withSection].map(({ groups }) => groups!.key!))];
}

/** Returns the keys of all texts in a table. */
function listKeys(table: TranslationTable, section = ''): string[] {
  return Object.entries(table).flatMap(([name, node]) =>
    typeof node === 'string' ? [`${section}${name}`] : listKeys(node, `${section}${name}:`),
  );
}
