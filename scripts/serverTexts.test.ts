import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import type { TranslationTable } from '../src/i18n/tables.ts';
import { serverTable } from './serverTexts.ts';

const keysOf = (table: TranslationTable, path = ''): string[] =>
  Object.entries(table).flatMap(([name, node]) =>
    typeof node === 'string' ? [`${path}${name}`] : keysOf(node, `${path}${name}:`),
  );

test('every text that the app uses exists', () => {
  const table = { ...serverTable('en'), locale: { de: '', en: '' } };
  const keys = keysOf(table);
  const sections = new Set(Object.keys(table));

  /** Whether there is a text for a key from the source. Expressions in the key match anything. */
  const exists = (key: string): boolean => {
    const path = key.replace(/^[^.$]*\./, ''); // removes the namespace, which ends with a dot
    if (!path.includes('${')) return keys.includes(path);
    const pattern = new RegExp(`^${path.replace(/\$\{[^}]*\}/g, '.+')}$`);
    return keys.some((known) => pattern.test(known));
  };

  const missing = readdirSync('src', { recursive: true, encoding: 'utf8' })
    .filter((file) => /\.tsx?$/.test(file) && !/\.test\.tsx?$/.test(file))
    .flatMap((file) => {
      // Comments are removed, because they also mention whole groups of texts.
      const source = readFileSync(join('src', file), 'utf8').replace(/\/\*.*?\*\//gs, '');
      const paths = [...source.matchAll(/(['"`])((\w+)(?::(?:\w|\$\{[^}]*\})+)+(?:\.\w+)*)\1/g)]
        .filter(([, , , section]) => sections.has(section!))
        .map(([, , key]) => key!);
      const translated = [...source.matchAll(/\bt\(\s*(['"`])([^'"`]+)\1/g)].map(([, , key]) => key!);
      return [...new Set([...paths, ...translated])]
        .filter((key) => !exists(key))
        .map((key) => `${file}: ${key}`);
    });
  expect(missing).toEqual([]);
});
