import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, it } from 'vitest';
import type { TranslationTable } from '../src/i18n/tables.ts';
import { serverTable } from './serverTexts.ts';

const table: TranslationTable = { ...serverTable('en'), locale: { de: '', en: '' } };
const knownKeys = listKeys(table);

it('every text that the app uses exists', () => {
  const usedKeys = new Set<string>();
  const missing: string[] = [];

  for (const file of readdirSync('src', { recursive: true, encoding: 'utf8' })) {
    if (!/\.tsx?$/.test(file) || /\.test\.tsx?$/.test(file)) continue;
    for (const key of findKeys(readFileSync(join('src', file), 'utf8'))) {
      usedKeys.add(key);
      if (!exists(key)) missing.push(`${file}: ${key}`);
    }
  }

  expect(missing).toEqual([]);
  // The app uses more than a thousand texts. Finding only a few would mean that the search no longer works.
  expect(usedKeys.size).toBeGreaterThan(500);
});

/** Returns the keys of all texts in a table, such as "common:note". */
function listKeys(table: TranslationTable, prefix = ''): string[] {
  return Object.entries(table).flatMap(([name, node]) =>
    typeof node === 'string' ? [`${prefix}${name}`] : listKeys(node, `${prefix}${name}:`),
  );
}

/** Finds the keys of texts in source code: those that are passed to `t`, and others such as `button: 'common:ok'`. */
function findKeys(source: string): Set<string> {
  // Comments are removed, because they also mention whole groups of texts.
  const code = source.replace(/\/\*.*?\*\//gs, '');
  const translated = [...code.matchAll(/\bt\(\s*(['"`])([^'"`]+)\1/g)].map(([, , key]) => key!);
  const elsewhere = [...code.matchAll(/(['"`])((\w+)(?::(?:\w|\$\{[^}]*\})+)+(?:\.\w+)*)\1/g)]
    .filter(([, , , section]) => section! in table)
    .map(([, , key]) => key!);
  return new Set([...translated, ...elsewhere]);
}

/** Whether there is a text for a key from the source. Expressions in the key match anything. */
function exists(key: string): boolean {
  const path = key.replace(/^[^.$]*\./, ''); // removes the namespace, which ends with a dot
  if (!path.includes('${')) return knownKeys.includes(path);
  const pattern = new RegExp(`^${path.replace(/\$\{[^}]*\}/g, '.+')}$`);
  return knownKeys.some((known) => pattern.test(known));
}
